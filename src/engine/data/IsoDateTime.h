#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// A date and time as ISO 8601 text in JSON. It keeps its zone as it was read, so a server gets back what it has sent.
struct IsoDateTime {
    enum class Kind { Unspecified, Utc, Local };

    static constexpr std::int64_t ticksPerMillisecond = 10'000;
    // The first and the last millisecond of the years 1 to 9999, counted from 1970.
    static constexpr std::int64_t earliest = -62'135'596'800'000, latest = 253'402'300'799'999;

    // A time outside those years becomes the nearest one inside.
    static IsoDateTime FromUnixMilliseconds(std::int64_t milliseconds);
    // The same moment on a wall clock that is so many minutes east of UTC.
    IsoDateTime InZone(int minutesEast) const;

    // A time without a zone counts as UTC.
    std::int64_t UnixTicks() const;
    std::int64_t UnixMilliseconds() const { return UnixTicks() / ticksPerMillisecond; }

    // Replaces yyyy, MM, dd, HH, mm and ss by what the wall clock shows.
    std::string Format(std::string_view pattern) const;
    // With all seven digits of the second's fraction: "2023-03-05T10:20:30.5000000Z".
    std::string ToFullText() const;
    // With only the digits that are needed: "2023-03-05T10:20:30.5Z".
    std::string ToText() const;
    void FromText(std::string_view text);

    std::int64_t ticks = earliest * ticksPerMillisecond;  // of the wall clock, in units of 100 ns since 1970
    Kind kind = Kind::Unspecified;
    int offsetMinutes = 0;  // of a local time
};
