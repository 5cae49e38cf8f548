#pragma once

#include "framework/localization/LocalizationKey.h"
#include "game/player/Profile.h"
#include "game/player/Reward.h"

namespace Game {

struct GameLevelConfig;

// Actual is the next level to play; those after it are locked. A time level is passed once its races are won.
ENUM(LevelMapDialogLevelType, Passed, Actual, NotPassed)

// All that the map shows of one level.
struct LevelMapDialogLevelData {
    bool IsOpened() const { return type != LevelMapDialogLevelType::NotPassed; }

    LevelMapDialogLevelType type{};
    GameLevelConfig* config = nullptr;
    int levelNumber = 0;
    Orvalib::LocalizationKey levelName;
    App::Price price;
    bool isInProgress = false;

    App::LevelStars stars{};  // of the best result
    int highscore = 0;

    App::SharedReward guaranteedReward;     // there may be none
    bool guaranteedRewardAvailable = true;  // not a chest for which no place is free
    App::SharedRewards possibleRewards;     // three at most

    int currentWins = 0, targetWins = 0;  // with those of the races, which do not bring the reward nearer
    EntityType winsReward;

    // The time limits of a time level's races.
    std::vector<float> timers;
    int stageWins = 0;
    App::SharedRewards stageRewards;
};

// How a tutorial wants the map to look.
struct LevelMapDialogSettings {
    struct CardsListSettings {
        bool highlightGuaranteedReward = false;
        int highlightGuaranteedRewardOnLevel = -1;  // the place of the card in the list; below 0 nothing is highlighted
        bool highlightPossibleReward = false;
    };
    std::optional<CardsListSettings> cardsListSettings;
};

// The levels of the map, in its order. A time level is there only once the player has come as far as it.
class LevelMapDialogDataProvider {
public:
    LevelMapDialogDataProvider();

    // The map's entries, built anew at every call.
    std::vector<LevelMapDialogLevelData> SelectItems() const;
    static LevelMapDialogLevelData GetItem(GameLevelConfig& level);
    static LevelMapDialogLevelType GetLevelType(const GameLevelConfig& level);

private:
    std::vector<GameLevelConfig*> levels;
};

}  // namespace Game
