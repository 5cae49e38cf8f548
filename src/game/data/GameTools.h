#pragma once

#include <functional>
#include <vector>

#include "engine/core/Math.h"
#include "framework/utils/RandomUtility.h"

// The draws of chance that the world's rules share.
namespace Game::GameTools {

// Picks an option by its weight; none when nothing has any. `chanceMass` is a member or a function.
template <class Options, class Mass>
auto GetRandomItem(Options& options, const Mass& chanceMass) -> decltype(&*options.begin()) {
    int sum = 0;
    for (const auto& option : options) sum += std::invoke(chanceMass, option);
    int roll = Orvalib::RandomUtility::Range(0, sum);
    for (auto& option : options) {
        roll -= std::invoke(chanceMass, option);
        if (roll < 0) return &option;
    }
    return nullptr;
}

template <class T>
std::vector<T> SortRandomly(std::vector<T> list) {
    const int count = static_cast<int>(list.size());
    for (int i = 0; i < count; ++i) std::swap(list[i], list[Orvalib::RandomUtility::Range(i, count)]);
    return list;
}

// On the ground, within a square.
Vector3 RandomGroundedPositionAround(Vector3 position, float range);
// On the ground, within a ring.
Vector3 RandomPositionAround(Vector3 position, float range, float minRange);

}  // namespace Game::GameTools
