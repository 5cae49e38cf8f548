#include "engine/device/Device.h"

#include <sys/resource.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"

namespace {

// In the order of SystemLanguage.
constexpr std::string_view languageCodes[] = {"af", "ar", "eu", "be", "bg", "ca", "zh", "cs", "da", "nl",
                                              "en", "et", "fo", "fi", "fr", "de", "el", "he", "hu", "is",
                                              "id", "it", "ja", "ko", "lv", "lt", "no", "pl", "pt", "ro",
                                              "ru", "sr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi"};

constexpr std::pair<std::string_view, SystemLanguage> otherCodes[] = {
    {"zh_CN", SystemLanguage::ChineseSimplified},
    {"zh_SG", SystemLanguage::ChineseSimplified},
    {"zh_TW", SystemLanguage::ChineseTraditional},
    {"zh_HK", SystemLanguage::ChineseTraditional},
    {"nb", SystemLanguage::Norwegian},
    {"nn", SystemLanguage::Norwegian},
    {"hr", SystemLanguage::SerboCroatian},
    {"bs", SystemLanguage::SerboCroatian},
    {"C", SystemLanguage::English},
    {"POSIX", SystemLanguage::English},
};

std::string_view UserLocale() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return value;
    return "C";
}

}  // namespace

SystemLanguage LanguageOfLocale(std::string_view locale) {
    const std::string_view withRegion = locale.substr(0, locale.find_first_of(".@"));
    const std::string_view code = withRegion.substr(0, withRegion.find('_'));
    for (const auto& [other, language] : otherCodes)
        if (other == withRegion || other == code) return language;
    const auto found = std::ranges::find(languageCodes, code);
    return found == std::end(languageCodes) ? SystemLanguage::Unknown : SystemLanguage(found - languageCodes);
}

Device& Device::Current() { return Frame::Current().Room<Device>(); }

void Device::GoToBackground() {
    Frame& frame = Frame::Current();
    frame.FocusEvent.Raise(false);
    frame.PauseEvent.Raise(true);
    frame.SaveEvent.Raise();
}

void Device::ReturnAt(UnixMoment now) {
    clocks.unixTime = now;
    Frame& frame = Frame::Current();
    frame.PauseEvent.Raise(false);
    frame.FocusEvent.Raise(true);
}

void Device::Detect() {
    systemLanguage = LanguageOfLocale(UserLocale());
    if (utsname system; uname(&system) == 0) {
        operatingSystem = fmt::format("{} {}", system.sysname, system.release);
        deviceModel = fmt::format("Computer ({})", system.machine);
    }
    systemMemorySize = static_cast<int>(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE) >> 20);
    tzset();
    standardUtcOffset = static_cast<int>(-timezone);
    deviceUniqueIdentifier = ToHex(SecretBytes(16));

    const std::filesystem::path settings = DataFolder::Root() / "device.json";
    Guard([&] {
        if (exists(settings)) ReadJson(*this, ReadFile(settings), settings.string());
        else WriteFile(settings, fmt::format("{{\"deviceUniqueIdentifier\": \"{}\"}}\n", deviceUniqueIdentifier));
    });
}

MemoryUse MemoryUse::Measure() {
    const std::string pages = ReadFile("/proc/self/statm");  // all of them, then those in memory
    const std::int64_t current = std::stoll(pages.substr(pages.find(' '))) * sysconf(_SC_PAGESIZE);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return {current, std::max<std::int64_t>(current, usage.ru_maxrss * 1024)};
}
