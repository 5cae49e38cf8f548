#pragma once

#include <cstdint>
#include <functional>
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

// The one shuffle and the one draw by weight. Each takes its source of chance as a function draw(min, beyond); new code
// gives RandomUtility::Range, or calls the GameTools, which do. The other names keep the source of an older rule.
template <class T, class Draw>
void ShuffleBy(std::vector<T>& items, const Draw& draw) {
    const int count = static_cast<int>(items.size());
    for (int i = 0; i < count; ++i) std::swap(items[i], items[draw(i, count)]);
}

// Null when no option has any weight. `weight` is a member or a function.
template <class Options, class Weight, class Draw>
auto DrawByWeight(Options& options, const Weight& weight, const Draw& draw) -> decltype(&*options.begin()) {
    int sum = 0;
    for (const auto& option : options) sum += std::invoke(weight, option);
    int roll = draw(0, sum);
    for (auto& option : options) {
        roll -= std::invoke(weight, option);
        if (roll < 0) return &option;
    }
    return nullptr;
}

template <class T>
void Shuffle(std::vector<T>& items) {
    ShuffleBy(items, [](int min, int beyond) { return XorShiftRandom::Next(min, beyond); });
}

}  // namespace Orvalib
