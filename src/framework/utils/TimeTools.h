#pragma once

#include <chrono>
#include <cstdint>

#include "engine/core/Clock.h"

// The device's time, as Unix milliseconds. It stands still within a frame: all that happens in one sees the same time.
namespace Orvalib::TimeTools {

inline constexpr std::int64_t SECOND = 1000;
inline constexpr std::int64_t MINUTE = 60 * SECOND;
inline constexpr std::int64_t HOUR = 60 * MINUTE;
inline constexpr std::int64_t DAY = 24 * HOUR;

// What a calendar and a clock show: in UTC, and in the player's time zone.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;
using LocalDateTime = std::chrono::local_time<std::chrono::milliseconds>;

inline UnixMoment startTime;  // of the application

inline UnixMoment Now() { return clocks.unixTime; }
inline std::int64_t NowInSeconds() { return Now().value / SECOND; }

LocalDateTime ToLocalDateTime(UnixMoment moment);
inline LocalDateTime NowLocalDateTime() { return ToLocalDateTime(Now()); }
inline LocalDateTime NowLocalDate() { return std::chrono::floor<std::chrono::days>(NowLocalDateTime()); }
// Milliseconds until local midnight.
inline std::int64_t LeftToday() { return DAY - (NowLocalDateTime() - NowLocalDate()).count(); }

// For a local date this is the wall clock's time since 1970, which is no Unix time.
template <class Clock>
std::int64_t GetUnixMilliseconds(std::chrono::time_point<Clock, std::chrono::milliseconds> date) {
    return date.time_since_epoch().count();
}
inline std::int64_t GetUnixSeconds(DateTime date) { return GetUnixMilliseconds(date) / SECOND; }
inline DateTime FromUnixMilliseconds(std::int64_t timestamp) { return DateTime(std::chrono::milliseconds(timestamp)); }

// Up to the next whole second.
inline std::int64_t RoundSeconds(std::int64_t time) { return (time / SECOND + (time % SECOND > 0)) * SECOND; }

}  // namespace Orvalib::TimeTools
