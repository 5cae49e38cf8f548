#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/utils/TimeTools.h"

namespace Orvalib {

// "2021-06-01", "2021-06-01 10:00:00" or "2021-06-01T10:00:00.25Z". No time zone is applied.
std::optional<TimeTools::DateTime> ParseDateTime(std::string_view text);

// A date and time in UTC as a field of a record. Saves hold "2021-06-01T10:00:00.250Z".
struct UtcDateTime {
    std::chrono::sys_days Date() const { return std::chrono::floor<std::chrono::days>(value); }
    bool operator==(const UtcDateTime&) const = default;

    std::string ToText() const;
    void FromText(std::string_view text);

    TimeTools::DateTime value;
};

}  // namespace Orvalib
