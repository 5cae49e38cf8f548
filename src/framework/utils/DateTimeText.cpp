/*
 * Reads dates with an optional time from text and writes them back in one fixed form. FromText
 * relies on ParseDateTime and turns its empty result into an exception, before it touches the
 * value.
 */
#include "framework/utils/DateTimeText.h"

#include <fmt/core.h>

#include <cstdio>

#include "engine/data/Types.h"

using namespace std::chrono;

namespace Orvalib {

std::optional<TimeTools::DateTime> ParseDateTime(std::string_view text) {
    unsigned y = 0, m = 0, d = 0, hour = 0, minute = 0, second = 0;
    char fraction[4] = "";
    // The mark between date and time is matched but not counted, so a date alone gives 3 and a
    // full time with fraction 7.
    const int read = std::sscanf(std::string(text).c_str(), "%4u-%2u-%2u%*1[ T]%2u:%2u:%2u.%3[0-9]", &y, &m, &d, &hour,
                                 &minute, &second, fraction);
    const year_month_day date{year(static_cast<int>(y)), month(m), day(d)};
    // A count of 4 is an hour without minutes, as in "2021-06-01 10". The date check refuses days
    // such as February 30.
    if (read < 3 || read == 4 || !date.ok() || hour > 23 || minute > 59 || second > 59) return {};
    // Padded on the right: "25" becomes 250 milliseconds, and no fraction becomes 0.
    const milliseconds rest(std::stoi(fmt::format("{:0<3}", fraction)));
    return sys_days(date) + hours(hour) + minutes(minute) + seconds(second) + rest;
}

std::string UtcDateTime::ToText() const {
    const year_month_day date(Date());
    const hh_mm_ss time(value - Date());
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z", int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), time.hours().count(), time.minutes().count(), time.seconds().count(),
                       time.subseconds().count());
}

void UtcDateTime::FromText(std::string_view text) {
    const std::optional<TimeTools::DateTime> parsed = ParseDateTime(text);
    if (!parsed) throw DataError(fmt::format("'{}' is no date", text));
    value = *parsed;
}

}  // namespace Orvalib
