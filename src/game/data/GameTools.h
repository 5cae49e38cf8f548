#pragma once

#include <functional>
#include <vector>

#include "engine/core/Math.h"
#include "framework/utils/RandomUtility.h"

// The draws of chance that the world's rules share.
namespace Game::GameTools {

inline int DrawNumber(int min, int beyond) { return Orvalib::RandomUtility::Range(min, beyond); }

// Picks an option by its weight; none when nothing has any. `chanceMass` is a member or a function.
template <class Options, class Mass>
auto GetRandomItem(Options& options, const Mass& chanceMass) {
    return Orvalib::DrawByWeight(options, chanceMass, DrawNumber);
}

template <class T>
std::vector<T> SortRandomly(std::vector<T> list) {
    Orvalib::ShuffleBy(list, DrawNumber);
    return list;
}

// On the ground, within a square.
Vector3 RandomGroundedPositionAround(Vector3 position, float range);
// On the ground, within a ring.
Vector3 RandomPositionAround(Vector3 position, float range, float minRange);

}  // namespace Game::GameTools
