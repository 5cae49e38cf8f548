#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/Clock.h"

// Times as the player reads them. Spans are given in milliseconds; the localized forms round up to a whole
// second, so a timer shows 0 only when it has run out.
namespace App::TimeFormat {

std::string Timer(std::int64_t time);                   // "2d 03:15:00", "00:59:00"
std::string TimeDelta(std::int64_t time);               // "1d", "2h 0m 0s", "1m 30s"
std::string TimeDeltaEvents(std::int64_t time);         // "1d 2h", "1m 30s"
std::string RefillableProductTimer(std::int64_t time);  // "0h 5m 7s"
std::string DHM(std::int64_t time);                     // "1d 02h 05m", "00h 05m"
std::string DHMSOnlyTwo(std::int64_t time);             // "1h 5m", "5m 7s", "7s"
std::string GreatestUnit(std::int64_t time);            // "7d", "47h": by then it has passed
std::string DHMSOnlyNonZero(std::int64_t time);         // "1d 5m"; nothing for 0

// What the player's own clock shows then: "21:05". It is rounded to five minutes, for clocks differ a little.
std::string ClockTime(UnixMoment moment);

// d, h, m and s stand for their units, doubled for two digits; a backslash keeps the next letter: "mm\\:ss".
std::string Custom(std::int64_t time, std::string_view format);

// "1d12h", "1m30s"; digits without a unit are milliseconds. Anything else is logged and gives 0.
std::int64_t ParseTime(std::string_view value);

}  // namespace App::TimeFormat
