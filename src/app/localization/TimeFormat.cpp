#include "app/localization/TimeFormat.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "engine/data/Text.h"
#include "framework/localization/Loc.h"
#include "framework/utils/TimeTools.h"

using namespace Orvalib;

namespace App::TimeFormat {
namespace {

enum Unit { Days, Hours, Minutes, Seconds };
constexpr std::string_view unitLetters = "dhms";
constexpr std::int64_t unitLengths[] = {TimeTools::DAY, TimeTools::HOUR, TimeTools::MINUTE, TimeTools::SECOND};

// Down to which unit a time is shown when it begins with days, with hours, with minutes, with seconds.
using LastUnits = std::array<Unit, 4>;
constexpr LastUnits all{Seconds, Seconds, Seconds, Seconds};
constexpr LastUnits daysAlone{Days, Seconds, Seconds, Seconds};
constexpr LastUnits daysAndHours{Hours, Seconds, Seconds, Seconds};
constexpr LastUnits withoutSeconds{Minutes, Minutes, Minutes, Minutes};
constexpr LastUnits onlyTwo{Hours, Minutes, Seconds, Seconds};
constexpr LastUnits onlyOne{Days, Hours, Minutes, Seconds};

constexpr std::string_view noBreakSpace = "\u00A0";
constexpr const char* letters = "timeFormatDHMS";
constexpr const char* colons = "timeFormatDColons";

struct Format {
    const char* patternsKey;  // four patterns, parted by commas, with # for the number
    int digits;               // of all units but the days
    Unit alwaysFrom;          // greater units are left out while they are 0
    LastUnits last;
    bool showsZeros = true;
};

std::array<std::int64_t, 4> InUnits(std::int64_t time) {
    std::array<std::int64_t, 4> numbers;
    for (const Unit unit : {Days, Hours, Minutes, Seconds}) {
        numbers[unit] = time / unitLengths[unit];
        time %= unitLengths[unit];
    }
    return numbers;
}

std::vector<std::string> Patterns(const char* key) {
    std::vector<std::string> patterns;
    const std::string text = Loc::Str(key);
    for (const std::string_view part : Split(text, ',')) patterns.emplace_back(part);
    if (patterns.size() != 4) LogError("Invalid time format {}", key);
    patterns.resize(4);
    return patterns;
}

std::string Write(const std::array<std::int64_t, 4>& numbers, const Format& format) {
    const std::vector<std::string> patterns = Patterns(format.patternsKey);
    int unit = Days;
    while (unit < format.alwaysFrom && numbers[unit] == 0) ++unit;

    std::string text;
    for (const int last = format.last[unit]; unit <= last; ++unit)
        if (format.showsZeros || numbers[unit] > 0)
            text +=
                ReplaceAll(patterns[unit], "#", fmt::format("{:0{}}", numbers[unit], unit == Days ? 1 : format.digits));
    text.erase(text.find_last_not_of(" \t\n") + 1);
    if (text.ends_with(noBreakSpace)) text.resize(text.size() - noBreakSpace.size());
    return text;
}

std::string Write(std::int64_t time, const Format& format) {
    return Write(InUnits(TimeTools::RoundSeconds(std::max<std::int64_t>(time, 0))), format);
}

}  // namespace

std::string Timer(std::int64_t time) { return Write(time, {colons, 2, Hours, all}); }
std::string TimeDelta(std::int64_t time) { return Write(time, {letters, 1, Seconds, daysAlone}); }
std::string TimeDeltaEvents(std::int64_t time) { return Write(time, {letters, 1, Seconds, daysAndHours}); }
std::string RefillableProductTimer(std::int64_t time) { return Write(time, {letters, 1, Hours, all}); }
std::string DHM(std::int64_t time) { return Write(time, {letters, 2, Hours, withoutSeconds}); }
std::string DHMSOnlyTwo(std::int64_t time) { return Write(time, {letters, 1, Seconds, onlyTwo}); }
std::string DHMSOnlyNonZero(std::int64_t time) { return Write(time, {letters, 1, Seconds, all, false}); }

// In the greatest unit of which there are two, for "1d" could be anything up to two days.
std::string GreatestUnit(std::int64_t time) {
    int unit = Days;
    while (unit < Seconds && time < 2 * unitLengths[unit]) ++unit;
    std::array<std::int64_t, 4> numbers{};
    numbers[unit] = (time + unitLengths[unit] - 1) / unitLengths[unit];
    return Write(numbers, {letters, 1, Seconds, onlyOne});
}

std::string ClockTime(UnixMoment moment) {
    constexpr std::int64_t step = 5 * TimeTools::MINUTE;
    const auto time = TimeTools::ToLocalDateTime({(moment.value + step / 2) / step * step});
    const std::chrono::hh_mm_ss clock(time - std::chrono::floor<std::chrono::days>(time));
    return fmt::format("{:02}:{:02}", clock.hours().count(), clock.minutes().count());
}

std::string Custom(std::int64_t time, std::string_view format) {
    const auto numbers = InUnits(std::max<std::int64_t>(time, 0));
    std::string text;
    while (!format.empty()) {
        std::size_t length = 1;
        if (const std::size_t unit = unitLetters.find(format[0]); unit != unitLetters.npos) {
            length = std::min(format.find_first_not_of(format[0]), format.size());
            text += fmt::format("{:0{}}", numbers[unit], length);
        } else {
            if (format[0] == '\\' && format.size() > 1) length = 2;
            text += format[length - 1];
        }
        format.remove_prefix(length);
    }
    return text;
}

std::int64_t ParseTime(std::string_view value) {
    std::int64_t total = 0;
    for (std::string_view rest = value; !rest.empty();) {
        const std::size_t digits = std::min(rest.find_first_not_of("0123456789"), rest.size());
        int number = 0;
        const bool fits =
            std::from_chars(rest.data(), rest.data() + digits, number).ec != std::errc::result_out_of_range;
        if (fits && digits == rest.size()) return total + number;
        const std::size_t unit = fits ? unitLetters.find(rest[digits]) : unitLetters.npos;
        if (unit == unitLetters.npos) {
            LogError("Unknown time format:{}", value);
            return 0;
        }
        total += number * unitLengths[unit];
        rest.remove_prefix(digits + 1);
    }
    return total;
}

}  // namespace App::TimeFormat
