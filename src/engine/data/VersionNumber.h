#pragma once

#include <compare>
#include <string>
#include <string_view>
#include <vector>

// Two to four numbers with points between them. A missing part is lower than any that is there, so 1.2 < 1.2.0.
struct VersionNumber {
    // Throws DataError.
    static VersionNumber Parse(std::string_view text);
    static const VersionNumber& OfApplication();

    auto operator<=>(const VersionNumber&) const = default;

    std::string ToText() const;
    void FromText(std::string_view text) { *this = Parse(text); }

    std::vector<int> parts;
};
