#include "game/player/RewardGenerator.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Text.h"
#include "game/data/EntityFactory.h"
#include "game/data/GameTools.h"

namespace Game {

using App::Reward;

namespace {

Reward MakeReward(Symbol token, int amount, std::string_view rewardsId) {
    const std::vector<std::string_view> parts = Split(token.Text(), '$');
    Reward reward(parts[0], rewardsId);
    reward.amount = amount;
    if (parts.size() == 1) return reward;
    if (const std::optional<int> gems = TryParseInt(parts[1])) reward.SetPrice({App::CurrencyType::Gem, *gems});
    else LogError("Can't parse reward price: {}", parts[1]);
    return reward;
}

EntityRarity RarityOf(const Reward& reward) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(reward.entity);
    return description ? description->wikiEntityConfig.rarity : EntityRarity::Common;
}

}  // namespace

Rewards BaseRewardGenerator::GenerateAllPossibleProducts(std::string_view rewardsId) const {
    Rewards rewards;
    for (const Formula::Node* leaf : formula.Leaves())
        rewards.push_back(MakeReward(leaf->product, leaf->count, rewardsId));
    return rewards;
}

std::optional<Reward> BaseRewardGenerator::GetOnlyReward(std::string_view rewardsId) const {
    const std::vector<const Formula::Node*> leaves = formula.Leaves();
    if (leaves.empty()) return std::nullopt;
    return MakeReward(leaves.front()->product, leaves.front()->count, rewardsId);
}

bool BaseRewardGenerator::AreRewardsEqual(const Reward& a, const Reward& b) {
    return a.entity == b.entity && a.amount == b.amount &&
           ((a.ForFree() && b.ForFree()) || a.GetPrice() == b.GetPrice());
}

void BaseRewardGenerator::Validate(std::string_view source) const {
    for (const Reward& reward : GenerateAllPossibleProducts()) reward.entity.Validate(source);
}

Rewards BaseRewardGenerator::Roll(std::string_view rewardsId) const {
    Rewards rewards;
    formula.Roll(
        [&](const Formula::Node& leaf, bool) { rewards.push_back(MakeReward(leaf.product, leaf.count, rewardsId)); });
    return rewards;
}

Rewards LevelRewardGenerator::GenerateResult(std::string_view rewardsId, bool useNewSorting) const {
    const Rewards dropped = Roll(rewardsId);
    Rewards all = GenerateAllPossibleProducts(rewardsId);
    for (Reward& reward : all) {
        const auto isThis = [&](const Reward& other) { return AreRewardsEqual(reward, other); };
        if (std::ranges::any_of(dropped, isThis)) reward.SetPrice(App::Price::Zero());
    }
    const auto rank = [](const Reward& reward) { return std::pair(reward.ForFree(), RarityOf(reward)); };
    if (!useNewSorting) std::ranges::sort(all, std::greater(), rank);
    return all;
}

Rewards PermutationRewardGenerator::GenerateResult(std::string_view rewardsId, int slotsAmount) const {
    const Formula::Node& root = formula.Root();
    if (formula.ToString().empty() || !formula.RollsAtAll()) return {};
    if (std::ssize(root.options) < slotsAmount) {
        throw std::invalid_argument(
            fmt::format("Amount of rewards {} can't be less than slots {}", root.options.size(), slotsAmount));
    }
    if (slotsAmount == 0) throw std::invalid_argument("Slots can't be 0");

    const auto chanceMass = [](const Formula::Node& option) {
        return option.percent || option.product.IsEmpty() ? 0 : option.probability;
    };
    std::vector<Formula::Node> left = root.options;
    Rewards rewards;
    while (std::ssize(rewards) < slotsAmount) {
        Formula::Node* picked = GameTools::GetRandomItem(left, chanceMass);
        if (!picked) break;
        rewards.push_back(MakeReward(picked->product, root.count, rewardsId));
        picked->probability = 0;
    }
    return rewards;
}

}  // namespace Game
