#include "engine/core/Random.h"

#include <fmt/format.h>

#include "engine/core/Frame.h"

namespace {

struct GameSeed {
    std::uint64_t value = 0;
};

struct Sources {
    Random global{Random::SeedFor("global")};
    Random cosmetic{Random::SeedFor("cosmetic")};
};

}  // namespace

Random& Random::Global() { return Frame::Current().Room<Sources>().global; }
Random& Random::Cosmetic() { return Frame::Current().Room<Sources>().cosmetic; }

std::uint64_t Random::SeedFor(std::string_view source) {
    std::uint64_t seed = Frame::Current().Room<GameSeed>().value;
    for (const unsigned char letter : source) seed = Random(seed ^ letter).Next();
    return seed;
}

void Random::SetGameSeed(std::uint64_t seed) { Frame::Current().Room<GameSeed>().value = seed; }

// SplitMix64.
std::uint64_t Random::Next() {
    std::uint64_t bits = state += 0x9E3779B97F4A7C15u;
    bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9u;
    bits = (bits ^ bits >> 27) * 0x94D049BB133111EBu;
    return bits ^ bits >> 31;
}

int Random::Range(int min, int beyond) {
    if (beyond <= min) return min;
    const auto width = static_cast<std::uint64_t>(std::int64_t{beyond} - min);
    return static_cast<int>(min + static_cast<std::int64_t>((Next() >> 32) * width >> 32));
}

float Random::Value() { return static_cast<float>(Next() >> 40) * 0x1p-24f; }
double Random::Double() { return static_cast<double>(Next() >> 11) * 0x1p-53; }

Vector2 Random::InsideUnitCircle() {
    const float angle = glm::radians(Range(0.f, 360.f));
    return Vector2(std::cos(angle), std::sin(angle)) * std::sqrt(Value());
}

std::string Random::Guid() {
    const std::uint64_t high = Next();
    const std::uint64_t low = Next();
    return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:012x}", high >> 32, high >> 16 & 0xFFFF, high & 0xFFF,
                       0x8000 | (low >> 48 & 0x3FFF), low & 0xFFFF'FFFF'FFFF);
}
