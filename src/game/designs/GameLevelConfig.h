#pragma once

#include "game/data/formulas/DropFormula.h"
#include "game/designs/GameStageConfig.h"
#include "game/player/RewardGenerator.h"

namespace Game {

struct GameQuestData;

struct FillLevelChainConfig {
    EntityChainId chain;
    int chainLevelMin = 0;  // places in the chain, both included
    int chainLevelMax = 0;
};

// What rains onto the empty cells when a level is won.
struct FillLevelConfig {
    int totalSpawns = 0;  // 0: as the application's configuration says
    float interval = 0;   // likewise
    std::vector<FillLevelChainConfig> chains;

    // "Grass:1:3, Pines:2:2". What does not fit this form is skipped.
    void AddChains(std::string_view text);
};

// The three races of a time level.
struct TimeLevelConfig {
    std::vector<float> timers;  // seconds; none in other levels
    std::vector<LevelRewardGenerator> challengeRewards;
    std::vector<std::string> productIds;  // what is for sale in it
};

// A level: its price, its rewards and its place on the map.
struct GameLevelConfig final : GameStageConfig {
    static constexpr int MAX_TIME_LEVEL_COMPLETIONS = 3;

    StageType GetStageType() const override {
        return timeLevelConfig.timers.empty() ? StageType::original_level : StageType::time_level;
    }
    bool IsTutorialLevel() const { return index < 1; }
    bool IsTimeChestLevel() const { return timeChestLevel >= 0; }

    // Whether it is still a race for a player who has won it this often.
    bool IsStillTimeLevel(int stageWins) const { return IsTimeLevel() && stageWins <= MAX_TIME_LEVEL_COMPLETIONS; }
    App::Price GetPrice(int attempts, int wins) const;
    // The last quest of the main chain; there may be none.
    const GameQuestData* Goal() const;

    // Asserts that its rewards exist and its races are complete.
    void Validate() const;

    int index = 0;
    Orvalib::LocalizationKey description;
    App::Price initialLevelPrice;
    bool freeFurtherPrice = false;  // who gives up tries again for nothing, until the first win
    bool helpingHand = false;       // for who rests: LevelHintsController

    int timeChestLevel = 0;               // of the chest that a win gives; below 0 for none
    LevelRewardGenerator rewardEntities;  // given instead of a time chest
    LevelRewardGenerator firstTimePossibleRewards;
    LevelRewardGenerator possibleRewards;
    LevelRewardGenerator replaysRewards;  // when the wins reach replaysCount
    int replaysCount = 0;
    std::optional<DropFormula> questRewards;

    FillLevelConfig fillLevelConfig;
    TimeLevelConfig timeLevelConfig;

    // The level that follows, for the lessons before the garden.
    std::string nextLevel;
    int coinsForLevelQuantity = 0;
    int gemsForLevelQuantity = 0;
};

}  // namespace Game
