#include "engine/data/IsoDateTime.h"

#include <fmt/core.h>

#include <algorithm>
#include <chrono>

#include "engine/data/Text.h"
#include "engine/data/Types.h"

using namespace std::chrono;

namespace {

using Ticks = duration<std::int64_t, std::ratio<1, 10'000'000>>;

// Takes the parts of a date from the front of a text. Whatever does not fit throws.
struct Reader {
    [[noreturn]] void Fail() const {
        throw DataError(fmt::format("'{:.40}' is no date such as 2027-01-31T18:00:00Z", whole));
    }

    bool Take(char letter) {
        if (!rest.starts_with(letter)) return false;
        rest.remove_prefix(1);
        return true;
    }
    bool AtDigit() const { return !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; }

    int Number(int digits, int most) {
        int number = 0;
        for (; digits > 0; --digits, rest.remove_prefix(1)) {
            if (!AtDigit()) Fail();
            number = number * 10 + (rest[0] - '0');
        }
        if (number > most) Fail();
        return number;
    }
    int TwoDigitsAfter(char separator, int most) {
        if (!Take(separator)) Fail();
        return Number(2, most);
    }

    sys_days Date() {
        const year y(Number(4, 9999));
        const month m(TwoDigitsAfter('-', 12));
        const year_month_day date(y, m, day(TwoDigitsAfter('-', 31)));
        if (!date.ok() || y == year(0)) Fail();
        return date;
    }
    Ticks TimeOfDay() {
        Ticks time = hours(Number(2, 23));
        time += minutes(TwoDigitsAfter(':', 59));
        if (Take(':')) time += seconds(Number(2, 59));
        if (Take('.'))
            for (Ticks unit = seconds(1); AtDigit();) time += Number(1, 9) * (unit /= 10);
        return time;
    }

    std::string_view whole, rest = whole;
};

std::string ZoneOf(const IsoDateTime& time) {
    if (time.kind != IsoDateTime::Kind::Local) return time.kind == IsoDateTime::Kind::Utc ? "Z" : "";
    const int offset = std::abs(time.offsetMinutes);
    return fmt::format("{}{:02}:{:02}", time.offsetMinutes < 0 ? '-' : '+', offset / 60, offset % 60);
}

std::string WithFraction(const IsoDateTime& time) {
    const Ticks ticks(time.ticks);
    return fmt::format("{}.{:07}", time.Format("yyyy-MM-ddTHH:mm:ss"), (ticks - floor<seconds>(ticks)).count());
}

}  // namespace

IsoDateTime IsoDateTime::FromUnixMilliseconds(std::int64_t milliseconds) {
    return {std::clamp(milliseconds, earliest, latest) * ticksPerMillisecond, Kind::Utc};
}

IsoDateTime IsoDateTime::InZone(int minutesEast) const {
    return {UnixTicks() + Ticks(minutes(minutesEast)).count(), Kind::Local, minutesEast};
}

std::int64_t IsoDateTime::UnixTicks() const { return ticks - Ticks(minutes(offsetMinutes)).count(); }

std::string IsoDateTime::Format(std::string_view pattern) const {
    const days wholeDays = floor<days>(Ticks(ticks));
    const year_month_day date{sys_days(wholeDays)};
    const hh_mm_ss time(Ticks(ticks) - wholeDays);
    const std::pair<std::string_view, std::int64_t> parts[] = {
        {"yyyy", int(date.year())},   {"MM", unsigned(date.month())}, {"dd", unsigned(date.day())},
        {"HH", time.hours().count()}, {"mm", time.minutes().count()}, {"ss", time.seconds().count()}};
    std::string text(pattern);
    for (const auto& [name, number] : parts) text = ReplaceAll(text, name, fmt::format("{:0{}}", number, name.size()));
    return text;
}

std::string IsoDateTime::ToFullText() const { return WithFraction(*this) + ZoneOf(*this); }

std::string IsoDateTime::ToText() const {
    std::string text = WithFraction(*this);
    while (text.ends_with('0')) text.pop_back();
    if (text.ends_with('.')) text.pop_back();
    return text + ZoneOf(*this);
}

void IsoDateTime::FromText(std::string_view text) {
    Reader reader{text};
    Ticks time = reader.Date().time_since_epoch();
    if (reader.Take('T')) time += reader.TimeOfDay();
    IsoDateTime read{time.count()};
    if (reader.Take('Z')) {
        read.kind = Kind::Utc;
    } else if (const int sign = reader.Take('+') ? 1 : reader.Take('-') ? -1 : 0) {
        const int wholeHours = reader.Number(2, 23);
        read.kind = Kind::Local;
        read.offsetMinutes = sign * (wholeHours * 60 + reader.TwoDigitsAfter(':', 59));
    }
    if (!reader.rest.empty()) reader.Fail();
    *this = read;
}
