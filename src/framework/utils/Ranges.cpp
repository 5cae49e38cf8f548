/*
 * Reads, writes and draws from ranges of whole or broken numbers. Cells of tables go through Parse
 * and ReadBoundsOfCell, fields of records through FromText and straight to ReadBounds, which is
 * stricter about words. Random values come from XorShiftRandom.
 */
#include "framework/utils/Ranges.h"

#include <fmt/format.h>

#include "engine/data/Text.h"
#include "engine/data/Types.h"
#include "framework/utils/RandomUtility.h"

namespace Orvalib {
namespace {

template <class Number>
std::pair<Number, Number> ReadBounds(std::string_view text, char separator) {
    std::pair<Number, Number> bounds;
    if (text.empty()) return bounds;
    const std::vector<std::string_view> parts = Split(text, separator);
    ReadText(bounds.first, parts[0]);
    // The comparison serves as the index: "7" has one part, which becomes both bounds, while "2-5"
    // takes its second.
    ReadText(bounds.second, parts[parts.size() > 1]);
    return bounds;
}

template <class Number>
std::pair<Number, Number> ReadBoundsOfCell(std::string_view text, char separator) try {
    return ReadBounds<Number>(text, separator);
} catch (const DataError&) {
    // Only a text without the separator falls back to 0 and 0: "abc" does, "2-x" still throws.
    if (text.find(separator) != text.npos) throw;
    return {};
}

}  // namespace

IntRange::IntRange(int min, int max) : min(min), max(max) {
    if (max < min) throw DataError("Min cannot be greater then max");
}

// Goes through the checking constructor, so "5-2" throws here, while the pair from the other Parse
// is returned unchecked.
IntRange IntRange::Parse(std::string_view data) { return std::make_from_tuple<IntRange>(Parse(data, '-')); }

std::optional<IntRange> IntRange::TryParse(std::string_view data) {
    return data.empty() ? std::nullopt : std::optional(Parse(data));
}

std::pair<int, int> IntRange::Parse(std::string_view data, char separator) {
    return ReadBoundsOfCell<int>(data, separator);
}

int IntRange::GetRandomValue() const {
    // Next leaves out its upper end, so 2 to 5 asks for 2 and 6; at INT32_MAX adding one would
    // overflow. Equal bounds use up no draw.
    return min == max ? min : XorShiftRandom::Next(min, max == INT32_MAX ? max : max + 1);
}

int IntRange::GetLerp(float normalizedValue) const {
    const float value =
        static_cast<float>(min) + Clamp01(normalizedValue) * static_cast<float>(std::int64_t{max} - min);
    // The fraction is cut off: halfway from 2 to 5 is 3.5 and gives 3. INT32_MAX rounds up to 2^31
    // as a float, so the result is capped before it becomes an int.
    return static_cast<int>(std::min<std::int64_t>(static_cast<std::int64_t>(value), INT32_MAX));
}

std::string IntRange::ToText() const { return fmt::format("{}-{}", min, max); }

void IntRange::FromText(std::string_view text) {
    *this = std::make_from_tuple<IntRange>(ReadBounds<int>(ReplaceAll(text, ":", "-"), '-'));
}

FloatRange FloatRange::Parse(std::string_view data) {
    return std::make_from_tuple<FloatRange>(ReadBoundsOfCell<float>(data, '-'));
}

std::optional<FloatRange> FloatRange::TryParse(std::string_view data) {
    return data.empty() ? std::nullopt : std::optional(Parse(data));
}

// Next can give both 0 and 1, so either bound can come out.
float FloatRange::GetRandomValue() const { return min + (max - min) * XorShiftRandom::Next(); }

float FloatRange::GetReversedLerp(float value) const { return InverseLerp(min, max, value); }

std::string FloatRange::ToText() const { return fmt::format("{:.7G}-{:.7G}", min, max); }

void FloatRange::FromText(std::string_view text) {
    // Colons go first, then commas become decimal points: "0,5:1,5" turns into "0.5-1.5".
    const std::string plain = ReplaceAll(ReplaceAll(text, ":", "-"), ",", ".");
    *this = std::make_from_tuple<FloatRange>(ReadBounds<float>(plain, '-'));
}

}  // namespace Orvalib
