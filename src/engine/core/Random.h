#pragma once

#include <cstdint>
#include <string>

#include "engine/core/Math.h"

// A source of chance that a seed repeats exactly, on every machine.
class Random {
public:
    explicit Random(std::uint64_t seed) : state(seed) {}

    // The engine's own source, for the rules of the game.
    static Random& Global();
    // For what is only seen or heard, so that a window changes nothing of what happens.
    static Random& Cosmetic();

    // Every source of the running game takes its seed from here: the game's seed mixed with the source's name.
    static std::uint64_t SeedFor(std::string_view source);
    // Call it before the first random draw. Without it the seed is 0.
    static void SetGameSeed(std::uint64_t seed);

    std::uint64_t Next();
    int Range(int min, int beyond);  // min where the range is empty
    float Range(float min, float max) { return min + (max - min) * Value(); }
    float Value();  // from 0 to below 1
    double Double();
    Vector2 InsideUnitCircle();
    std::string Guid();  // "3f2504e0-4f89-41d3-9a0c-0305e82c3301"

private:
    std::uint64_t state;
};
