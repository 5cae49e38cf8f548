#pragma once

#include "engine/data/Types.h"

namespace App {

// The gems behind a new card of the album. A chain is cut into one stretch for each weight, and each stretch pays one
// step more than the one before.
struct WikiRewardsConfig {
    // The place counts from 0. The only type of a chain counts as its first.
    int RewardAt(int indexInChain, int chainLength) const;

    int minReward = 0, maxReward = 0;
    std::vector<float> distribution;

    FIELDS(WikiRewardsConfig, minReward, maxReward, distribution)
};

}  // namespace App
