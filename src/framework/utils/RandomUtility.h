#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/core/Math.h"

// The framework's two sources of chance. Which one a rule draws from is part of the rule: a seed repeats a game only
// as long as that stays.
namespace Orvalib {

// For ranges and shuffles.
namespace XorShiftRandom {

float Next();  // from 0 to 1, both included
int Next(int min, int beyond);

}  // namespace XorShiftRandom

// For picks from lists, drops, and what keepers feel like doing.
namespace RandomUtility {

int Range(int min, int beyond);  // min where both are equal; throws where they are the wrong way round
float Range(float min, float max);
float Value();
Vector2 InsideUnitCircle();  // denser towards the middle

}  // namespace RandomUtility

template <class T>
void Shuffle(std::vector<T>& items) {
    const int count = static_cast<int>(items.size());
    for (int i = 0; i < count; ++i) std::swap(items[i], items[XorShiftRandom::Next(i, count)]);
}

}  // namespace Orvalib
