#pragma once

#include "economy/chests/TimeChestDeposit.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/player/Reward.h"

namespace Game {
class GameQuest;
struct GameLevelConfig;
}  // namespace Game

namespace App {

struct RewardConfig;

// Every Get of a provider makes new rewards and rolls anew.

struct GameLevelRewardsProvider {
    struct Result {
        SharedRewards allPossible;            // at their prices, in the order of the formula
        SharedRewards possible;               // the same things; those that the roll has hit are free
        SharedReward guaranteed;              // there may be none
        SharedRewards stageRewards;           // of a time level, one for each race; none for an empty formula
        bool isTimeChestUnavailable = false;  // all places are taken, so the guaranteed chest costs gems
    };
    Result Get(const Game::GameLevelConfig& level) const;
    bool NeedToUseNewLevelRewardsSorting(const Game::GameLevelConfig& level) const;
};

struct TimeChestRewardsProvider {
    static constexpr std::string_view REWARD_PREFIX = "TimeChestReward";
    struct Result {
        SharedReward reward;
        bool instantBuy = false;  // no place is free
    };
    Result Get(const Game::GameLevelConfig& level) const;
};

struct QuestRewardsProvider {
    struct Result {
        Game::EntityType preview;
        Game::EntityTypeList entities;
    };
    // The rewards of a quest; empty for a quest without any.
    Result Get(const Game::GameQuest& quest) const;
};

struct DailyRewardsProvider {
    struct Result {
        std::vector<Reward> generatedReward;
    };
    Result Get(const RewardConfig& day) const;
};

struct OwedReward {
    std::string id;
    Game::EntityType entity;
    int amount = 0;
    std::optional<TimeChestDeposit> deposit;
    bool taken = false;

    FIELDS(OwedReward, Unsaved(id), entity, amount, deposit, taken)
};
struct OwedRewards {
    std::vector<OwedReward> rewards;
    OrderedMap<std::string, int> money;

    FIELDS(OwedRewards, rewards, money)
};

// One provider for each source of rewards, which turns its configuration into what the player gets.
//
// It also saves what a won level owes the player until the dialogs of its ending have handed it out. Whatever is still
// owed when the player leaves the level, or when the game starts, is paid then.
class RewardsManager : public Orvalib::ModuleWithState<OwedRewards> {
public:
    RewardsManager() : ModuleWithState("OwedRewards") {}

    const GameLevelRewardsProvider GameLevel{};
    const TimeChestRewardsProvider TimeChests{};
    const QuestRewardsProvider Quests{};
    const DailyRewardsProvider DailyRewards{};

    const OwedRewards& GetOwed() const { return Saved(); }
    // Saves the free rewards among these as owed to the player, replacing those owed before.
    void Owe(const SharedRewards& offer);
    void SetTaken(const Reward& reward, bool taken);  // does nothing for one that is not owed
    void OweMoney(const std::string& currency, int amount);
    void CollectOwedMoney(const std::string& currency);

    void PayOwed();

    void Prepare() override;
    Routine Init() override;
};

}  // namespace App
