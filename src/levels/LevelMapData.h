#pragma once

#include "framework/localization/LocalizationKey.h"
#include "game/player/Profile.h"
#include "game/player/Reward.h"

namespace Game {

struct GameLevelConfig;

// Passed levels have been won. Actual is the first that has not; the others are locked. A time level is open as soon as
// the level behind it, and passed at the latest once its races are won.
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

// As if the player had come through the first levels of the map: each of them has at least one win afterwards.
void PassLevels(int count);

// How a tutorial or a quest wants the map to look.
struct LevelMapDialogSettings {
    struct CardsListSettings {
        bool highlightGuaranteedReward = false;
        int highlightGuaranteedRewardOnLevel = -1;  // the place of the card in the list; below 0 nothing is highlighted
        bool highlightPossibleReward = false;
    };
    std::optional<CardsListSettings> cardsListSettings;
    bool passesRaces = false;  // it opens on the next numbered level, also where a race lies before it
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
