#include "wiki/WikiRewardsConfig.h"

#include <numeric>

namespace App {

int WikiRewardsConfig::RewardAt(int indexInChain, int chainLength) const {
    constexpr float tolerance = 1e-6f;  // a place on the bound between two stretches belongs to the earlier one
    const float position = chainLength > 1 ? static_cast<float>(indexInChain) / static_cast<float>(chainLength - 1) : 0;
    const float total = std::reduce(distribution.begin(), distribution.end());
    const int buckets = static_cast<int>(distribution.size());
    const int width = buckets > 1 ? (maxReward - minReward) / (buckets - 1) : 0;

    float cumulative = 0;
    for (int bucket = 0; bucket < buckets; ++bucket) {
        cumulative += distribution[bucket];
        if (total > 0 && position * (1 - tolerance) <= cumulative / total) return minReward + bucket * width;
    }
    return maxReward;
}

}  // namespace App
