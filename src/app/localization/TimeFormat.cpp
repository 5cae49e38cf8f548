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

struct Format {
    const char* patternsKey;  // four patterns, parted by commas, with # for the number
    int digits;               // of all units but the days
    Unit alwaysFrom;          // greater units are left out while they are 0
    Unit lastAfterDays;       // from a day on, smaller units are left out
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

std::string Write(std::int64_t time, const Format& format) {
    const auto numbers = InUnits(TimeTools::RoundSeconds(std::max<std::int64_t>(time, 0)));
    const std::vector<std::string> patterns = Patterns(format.patternsKey);
    int unit = Days;
    while (unit < format.alwaysFrom && numbers[unit] == 0) ++unit;

    std::string text;
    for (const int last = unit == Days ? format.lastAfterDays : Seconds; unit <= last; ++unit)
        text += ReplaceAll(patterns[unit], "#", fmt::format("{:0{}}", numbers[unit], unit == Days ? 1 : format.digits));
    text.erase(text.find_last_not_of(" \t\n") + 1);
    return text;
}

}  // namespace

std::string Timer(std::int64_t time) { return Write(time, {"timeFormatDColons", 2, Hours, Seconds}); }
std::string TimeDelta(std::int64_t time) { return Write(time, {"timeFormatDHMS", 1, Seconds, Days}); }
std::string TimeDeltaEvents(std::int64_t time) { return Write(time, {"timeFormatDHMS", 1, Seconds, Hours}); }
std::string RefillableProductTimer(std::int64_t time) { return Write(time, {"timeFormatDHMS", 1, Hours, Seconds}); }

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
