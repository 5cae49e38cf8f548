#pragma once

#include "engine/core/Clock.h"
#include "game/data/EntityRarity.h"
#include "game/player/RewardGenerator.h"

namespace App {

// From content/tables/settings.yaml. Days form groups, and groups form chains. Times are milliseconds.
struct DailyRewardsConfig {
    int chainSize = 3;  // the last day of a chain is Epic
    std::int64_t timeGapBetweenRewards = 3'600'000;
    std::int64_t timeGapBetweenChains = 3'600'000;  // is added to the wait after a chain's last day
    int maxCards = 2;                               // cards in the strip: a group, and then the last days of its chain
    int minCards = 1;                               // cards of a group, one for each day; its last day is Uncommon

    FIELDS(DailyRewardsConfig, chainSize, timeGapBetweenRewards, timeGapBetweenChains, maxCards, minCards)

    std::vector<std::string> Problems() const;
};

struct DailyRewardsProgress {
    UnixMoment nextRewardOpeningTime;
    UnixMoment previousClaimTime;
    int daysPassed = 0;  // days claimed, which is also the index of the day now due

    FIELDS(DailyRewardsProgress, nextRewardOpeningTime, previousClaimTime, daysPassed)
};

// A row of the table "DailyRewards", as it is written.
struct CsvDailyRewardsParser {
    int day = 0;
    std::string guaranteedReward, possibleReward;

    FIELDS(CsvDailyRewardsParser, day, guaranteedReward, possibleReward)
};

// What one day gives.
struct RewardConfig {
    static constexpr int DRAWN_REWARDS = 3;

    // All guaranteed rewards, then three different possible ones. Throws when there are fewer to draw from.
    Game::Rewards Roll() const;

    int day = 0;
    Game::PermutationRewardGenerator guaranteedReward, possibleReward;
};

ENUM(DailyRewardCardState, Received, Future, ClaimAvailable, InProgress)

struct DailyRewardsList {
    Game::Rewards guaranteed, possible;
};

struct DailyRewardCard {
    bool operator==(const DailyRewardCard& other) const {
        return id == other.id && day == other.day && cardState == other.cardState;
    }
    bool IsDue() const {
        return cardState == DailyRewardCardState::ClaimAvailable || cardState == DailyRewardCardState::InProgress;
    }

    // An Epic gift shines until it is taken.
    bool ShouldBeHighLighted() const {
        return cardRarity == Game::EntityRarity::Epic && cardState != DailyRewardCardState::Received;
    }

    int id = 0;  // its place in the strip
    int day = 0;
    int dayForLabel = 0;  // within its chain, from 0
    Game::EntityRarity cardRarity = Game::EntityRarity::Common;
    DailyRewardCardState cardState = DailyRewardCardState::Future;
    DailyRewardsList dailyRewardsList;
};

struct DailyRewardsPack {
    std::vector<DailyRewardCard> cards;
};

// Makes the strip of cards that the market shows: the days of the current group and, where there is room, the last
// days of the chain. Nothing is cached; every card follows from the progress and the device's clock.
class DailyRewardCardsGenerator {
public:
    static constexpr int DUE_DAY = -1;

    explicit DailyRewardCardsGenerator(const DailyRewardsProgress& progress) : progress(progress) {}

    DailyRewardsPack GeneratePack(int day = DUE_DAY) const;
    int GetStartingDay(int day = DUE_DAY) const;
    // A negative index is taken from the current strip. Throws when no row serves the day.
    DailyRewardCard GenerateCard(int day, int index = -1) const;

    Game::EntityRarity GetRarity(int day) const;
    DailyRewardCardState GetCardState(int dayOfCard) const;
    // A day without a row takes that of the same day of an earlier chain, and at last that of day 0.
    const RewardConfig* GetConfigByDay(int day) const;
    // Whether the gift claimed last was the last of its group, and also of its chain.
    bool IsGroupOver() const { return progress.daysPassed > 0 && progress.daysPassed % GroupSize() == 0; }
    bool IsChainOver() const { return IsGroupOver() && progress.daysPassed % ChainSize() == 0; }
    // True during the longer wait between two chains, while the strip still shows the finished group.
    bool IsWaitingForChainGap() const;

    DailyRewardsConfig currentConfig;
    OrderedMap<int, RewardConfig> rewardConfigs;

private:
    std::vector<DailyRewardCard> GenerateBonusCards(int startingDay) const;
    DailyRewardsList GenerateRewardsList(int day) const;
    int FindRowDay(int day) const;
    // Both sizes are at least 1, because days are divided by them and a downloaded config may say 0.
    int ChainSize() const { return std::max(currentConfig.chainSize, 1); }
    int GroupSize() const { return std::max(currentConfig.minCards, 1); }

    const DailyRewardsProgress& progress;
};

}  // namespace App
