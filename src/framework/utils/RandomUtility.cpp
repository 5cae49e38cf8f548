/*
 * Draws random numbers from two separate sources, a xorshift generator and a general one. Both
 * live in the current Frame with their own seeds, so draws from one do not shift the sequence of
 * the other.
 */
#include "framework/utils/RandomUtility.h"

#include <stdexcept>

#include "engine/core/Frame.h"
#include "engine/core/Random.h"

namespace Orvalib {
namespace {

struct Sources {
    std::uint64_t x = Random::SeedFor("XorShiftRandom.x");
    std::uint64_t y = Random::SeedFor("XorShiftRandom.y");
    Random general{Random::SeedFor("RandomUtility")};
};

Sources& TheSources() { return Frame::Current().Room<Sources>(); }

}  // namespace

float XorShiftRandom::Next() {
    Sources& state = TheSources();
    std::uint64_t t = state.x;
    // The old y becomes the new x, and the new y is mixed from both old values; t must take the
    // old x before this line overwrites it.
    const std::uint64_t s = state.x = state.y;
    t ^= t << 23;
    t ^= t >> 17;
    state.y = t ^ s ^ s >> 26;
    // The highest 31-bit values round up to 2^31 as a float, which is how exactly 1 can come out.
    return static_cast<float>((state.y + s) & 0x7FFF'FFFF) * 0x1p-31f;
}

int XorShiftRandom::Next(int min, int beyond) {
    // Widened first, as the span of two int bounds can exceed an int. A draw of 1 between 0 and 10
    // gives 10, which the clamp below turns into 9.
    const float offset = Next() * static_cast<float>(std::int64_t{beyond} - min);
    const auto drawn = static_cast<std::int64_t>(static_cast<float>(min) + offset);
    // Single precision can round a draw out of its range.
    return static_cast<int>(min < beyond ? std::clamp<std::int64_t>(drawn, min, beyond - 1) : drawn);
}

int RandomUtility::Range(int min, int beyond) {
    if (min > beyond) throw std::invalid_argument("A random range cannot end before it begins");
    return TheSources().general.Range(min, beyond);
}

float RandomUtility::Range(float min, float max) {
    return min + (max - min) * (static_cast<float>(Range(0, INT32_MAX)) * 0x1p-31f);
}

float RandomUtility::Value() { return static_cast<float>(TheSources().general.Double()); }

// Uses three draws, the angle first; another order would give other points for the same seed.
Vector2 RandomUtility::InsideUnitCircle() {
    const float angle = 2 * Value() * 3.1415927f;
    const float radius = Value() * Value();
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

}  // namespace Orvalib
