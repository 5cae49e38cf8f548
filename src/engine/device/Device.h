#pragma once

#include <cstdint>
#include <string>

#include "engine/core/Clock.h"
#include "engine/data/Types.h"

// The backend knows these by their numbers.
ENUM(SystemLanguage, Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English,
     Estonian, Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese,
     Korean, Latvian, Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian,
     Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown)
ENUM(OperatingSystemFamily, Other, MacOSX, Windows, Linux)
ENUM(NetworkReachability, NotReachable, CarrierData, LocalAreaNetwork)

// What the device says about itself. Until Detect is called it is an English computer on a local network, the same
// everywhere; a test sets what it likes.
struct Device {
    static Device& Current();

    // Reads the facts from the system. device.json in the data folder overrides them; the first start writes the
    // device's id there.
    void Detect();

    // Tells the game that it goes to the background, where no frame runs. What its handlers save is one transaction and
    // is written at once: a phone may end the game there without another word.
    static void GoToBackground();
    // Tells it that it is back. Of all clocks only the device's has gone on, which now shows this time.
    static void ReturnAt(UnixMoment now);

    SystemLanguage systemLanguage = SystemLanguage::English;
    std::string operatingSystem = "Linux";
    OperatingSystemFamily operatingSystemFamily = OperatingSystemFamily::Linux;
    std::string deviceModel = "Computer";
    std::string deviceUniqueIdentifier;
    int systemMemorySize = 4096;  // megabytes
    int graphicsMemorySize = 0;   // megabytes; a desktop does not say
    int standardUtcOffset = 0;    // seconds east of UTC, without daylight saving
    NetworkReachability internetReachability = NetworkReachability::LocalAreaNetwork;

    FIELDS(Device, systemLanguage, operatingSystem, operatingSystemFamily, deviceModel, deviceUniqueIdentifier,
           systemMemorySize, graphicsMemorySize, standardUtcOffset, internetReachability)
};

// "pt_BR.UTF-8" is Portuguese.
SystemLanguage LanguageOfLocale(std::string_view locale);

// What the program holds of the device's memory, in bytes.
struct MemoryUse {
    static MemoryUse Measure();

    std::int64_t current = 0;
    std::int64_t peak = 0;
};
