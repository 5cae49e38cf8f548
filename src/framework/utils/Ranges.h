#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

// From one number to another, both included. Tables and saves write "2-5", or "7" for one number; the hyphen parts the
// two, so no bound in a file is negative. What cannot be read throws DataError.
namespace Orvalib {

struct IntRange {
    IntRange() = default;
    explicit IntRange(int value) : min(value), max(value) {}
    IntRange(int min, int max);  // throws where max is below min

    // A cell of a table. A single word that is no number counts as 0.
    static IntRange Parse(std::string_view data);
    static std::optional<IntRange> TryParse(std::string_view data);           // none for an empty cell
    static std::pair<int, int> Parse(std::string_view data, char separator);  // in any order

    int GetRandomValue() const;
    int GetLerp(float normalizedValue) const;
    bool Contains(int value) const { return min <= value && value <= max; }
    bool operator==(const IntRange&) const = default;

    // A field of a record, which may also say "2:5".
    std::string ToText() const;
    void FromText(std::string_view text);

    int min = 0;
    int max = 0;
};

struct FloatRange {
    FloatRange() = default;
    explicit FloatRange(float value) : min(value), max(value) {}
    FloatRange(float min, float max) : min(min), max(max) {}

    static FloatRange Parse(std::string_view data);
    static std::optional<FloatRange> TryParse(std::string_view data);

    float GetRandomValue() const;
    // From 0 at min to 1 at max.
    float GetReversedLerp(float value) const;
    bool ContainsValue(float value) const { return min <= value && value <= max; }
    bool operator==(const FloatRange&) const = default;

    // A field of a record, which may also say "0,5:1,5".
    std::string ToText() const;
    void FromText(std::string_view text);

    float min = 0;
    float max = 0;
};

}  // namespace Orvalib
