#pragma once

#include "game/data/formulas/Formula.h"
#include "game/player/Reward.h"

namespace Game {

using Rewards = std::vector<App::Reward>;

// Turns a formula into rewards. A leaf is one reward: Coin_2$15*3 is three Coin_2 for 15 gems, and without the $ it is
// free. Each reward is made afresh, with an id that begins with `rewardsId`.
class BaseRewardGenerator {
public:
    BaseRewardGenerator() = default;  // yields nothing
    explicit BaseRewardGenerator(std::string_view text) : formula(text) {}

    // One for each leaf, in the order of the text.
    Rewards GenerateAllPossibleProducts(std::string_view rewardsId = {}) const;
    std::optional<App::Reward> GetOnlyReward(std::string_view rewardsId) const;  // the first of them

    // Whether both give the same things at the same price.
    static bool AreRewardsEqual(const App::Reward& a, const App::Reward& b);

    // Asserts that the catalogue has all that it can give.
    void Validate(std::string_view source) const;

    Formula formula;

protected:
    Rewards Roll(std::string_view rewardsId) const;
};

// The content of an offer: what one roll gives.
class SimpleRewardGenerator : public BaseRewardGenerator {
public:
    using BaseRewardGenerator::BaseRewardGenerator;

    Rewards GenerateResult(std::string_view rewardsId) const { return Roll(rewardsId); }
};

// The cards at the end of a level: all that the formula can give, and what the roll gave is free.
class LevelRewardGenerator : public BaseRewardGenerator {
public:
    using BaseRewardGenerator::BaseRewardGenerator;

    // The free ones come first, then the rarer; with `useNewSorting` they keep the order of the text.
    Rewards GenerateResult(std::string_view rewardsId, bool useNewSorting = false) const;
};

// The cards of a daily gift: a different option of the formula for each slot, drawn by weight.
class PermutationRewardGenerator : public BaseRewardGenerator {
public:
    using BaseRewardGenerator::BaseRewardGenerator;

    // Throws std::invalid_argument for no slots, or more than there are options.
    Rewards GenerateResult(std::string_view rewardsId, int slotsAmount) const;
};

}  // namespace Game
