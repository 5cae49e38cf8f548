#include "economy/daily/DailyRewardCards.h"

#include <fmt/format.h>

#include "framework/utils/TimeTools.h"

using Game::EntityRarity;
using Orvalib::TimeTools::Now;

namespace App {

std::vector<std::string> DailyRewardsConfig::Problems() const {
    std::vector<std::string> problems;
    if (minCards >= maxCards) problems.push_back("Daily rewards: Max cards must be greater than min cards!");
    if (chainSize <= 0) problems.push_back("Daily rewards: Chain size must be greater than 0!");
    if (minCards <= 0) problems.push_back("Daily rewards: Min cards must be greater than 0!");
    return problems;
}

Game::Rewards RewardConfig::Roll() const {
    const std::string rewardsId = fmt::format("{}_daily_reward", day);
    Game::Rewards rewards = guaranteedReward.GenerateAllPossibleProducts(rewardsId);
    for (const Reward& drawn : possibleReward.GenerateResult(rewardsId, DRAWN_REWARDS)) rewards.push_back(drawn);
    return rewards;
}

DailyRewardsPack DailyRewardCardsGenerator::GeneratePack(int day) const {
    const int first = GetStartingDay(day);
    DailyRewardsPack pack;
    for (int index = 0; index < GroupSize(); ++index) pack.cards.push_back(GenerateCard(first + index, index));
    if (ChainSize() - first % ChainSize() >= currentConfig.maxCards)
        for (const DailyRewardCard& card : GenerateBonusCards(first)) pack.cards.push_back(card);
    return pack;
}

int DailyRewardCardsGenerator::GetStartingDay(int day) const {
    if (day < 0) day = progress.daysPassed;
    if (IsWaitingForChainGap()) --day;
    return std::max(day, 0) / GroupSize() * GroupSize();
}

std::vector<DailyRewardCard> DailyRewardCardsGenerator::GenerateBonusCards(int startingDay) const {
    const int count = currentConfig.maxCards - GroupSize();
    const int chainEnd = (startingDay / ChainSize() + 1) * ChainSize();
    std::vector<DailyRewardCard> cards;
    for (int i = 0; i < count; ++i) cards.push_back(GenerateCard(chainEnd - count + i, GroupSize() + i));
    return cards;
}

DailyRewardCard DailyRewardCardsGenerator::GenerateCard(int day, int index) const {
    return {.id = index < 0 ? day - GetStartingDay() : index,
            .day = day,
            .dayForLabel = day % ChainSize(),
            .cardRarity = GetRarity(day),
            .cardState = GetCardState(day),
            .dailyRewardsList = GenerateRewardsList(day)};
}

EntityRarity DailyRewardCardsGenerator::GetRarity(int day) const {
    if ((day + 1) % ChainSize() == 0) return EntityRarity::Epic;
    return (day + 1) % GroupSize() == 0 ? EntityRarity::Uncommon : EntityRarity::Common;
}

DailyRewardCardState DailyRewardCardsGenerator::GetCardState(int dayOfCard) const {
    using enum DailyRewardCardState;
    if (dayOfCard != progress.daysPassed) return dayOfCard < progress.daysPassed ? Received : Future;
    return Now() < progress.nextRewardOpeningTime ? InProgress : ClaimAvailable;
}

int DailyRewardCardsGenerator::FindRowDay(int day) const {
    while (day >= 1 && !rewardConfigs.Contains(day)) day = std::max(0, day - ChainSize());
    return day;
}

const RewardConfig* DailyRewardCardsGenerator::GetConfigByDay(int day) const {
    return rewardConfigs.Find(FindRowDay(day));
}

DailyRewardsList DailyRewardCardsGenerator::GenerateRewardsList(int day) const {
    const RewardConfig* row = GetConfigByDay(day);
    if (!row) throw std::out_of_range(fmt::format("Can't obtain rewards config for day {}", FindRowDay(day)));
    return {row->guaranteedReward.GenerateAllPossibleProducts(), row->possibleReward.GenerateAllPossibleProducts()};
}

bool DailyRewardCardsGenerator::IsWaitingForChainGap() const {
    return Now() + currentConfig.timeGapBetweenRewards < progress.nextRewardOpeningTime;
}

}  // namespace App
