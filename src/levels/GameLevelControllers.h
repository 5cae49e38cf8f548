#pragma once

#include "economy/rewards/RewardsManager.h"
#include "game/player/Profile.h"
#include "game/stage/GameStageController.h"

namespace Game {

class StatisticsController;
struct GameLevelConfig;
struct GameQuestData;

// A short world with a goal. It begins anew each time it is entered, unless the game ended in the middle of it.
//
// The frame of the win saves all that the win brings. The level's interface (levels/ui) leads through the greeting
// before the level and the dialogs after it, and calls the steps below.
class GameLevelControllerBase : public GameStageController {
public:
    static constexpr std::string_view MAIN_QUEST_CHAIN = "main";

    // The stage, if it is a level.
    static GameLevelControllerBase* CurrentLevel() { return dynamic_cast<GameLevelControllerBase*>(current); }
    // The level's next start begins from its design, also after a restart of the game. A run that is under way stops
    // saving, and can no longer be won.
    static void BeginNewRun(const GameLevelConfig& level);

    GameLevelConfig& Config() const { return *gameLevelConfig; }
    const GameQuestData* Goal() const;
    bool Reset() const { return !resumed; }  // it began from its design
    // Only an active level ends on its main quest.
    bool IsLevelActive() const { return isLevelActive; }
    bool IsComplete() const override { return levelComplete; }

    // Ends the level at once if its main quest is done already.
    virtual void EnableLevel();
    virtual void DisableLevel() { isLevelActive = false; }

    // Drops things of the level's chains on empty cells, one after the other, in game time.
    Routine FillEmptyCellsWithRandomStuff();

    // Giving up costs the run, so the interface asks the player first.
    void RunWorldExitCommand() override;
    virtual void OnLevelQuit() {}
    // Keeps the win in the profile, and gives the reward for winning the level often enough.
    static void RecordWin(const GameLevelConfig& level);
    void LevelWonGameInvoke() { LevelWonEvent.Raise(*gameLevelConfig); }
    // Pays what the win still owes, however the level is left.
    void ExitLevel();

    Event<> ExitRequestedEvent;
    Event<> EndingEvent;      // the win is recorded
    Event<> CellFilledEvent;  // by the fill

    // The application records a win, and after the exit leads the player on.
    static inline Event<const GameLevelConfig&> LevelWonEvent;
    static inline Event<> LevelExitEvent;

protected:
    Plan Prepare() override;
    void StartUp() override;
    void OnExitWorld() override;
    void OnQuestComplete(GameQuest& quest) override;

    // Records the win, and what the player is owed for it.
    virtual void Win() = 0;

    GameLevelConfig* gameLevelConfig = nullptr;
    Subscription keepingScore;

private:
    // The score goes on from the profile's, and every change is kept there.
    void KeepScore();
    void OnLevelComplete();
    Routine LevelEndingCoroutine();

    bool isLevelActive = false, levelComplete = false;
};

// A numbered level of the map. Its side quests earn stars, and its win a choice of rewards.
class GameLevelController : public GameLevelControllerBase {
public:
    static constexpr int MAX_QUEST_COUNT = 3;

    struct RewardsOffer {
        struct Preselected {
            App::SharedReward reward;
            bool fixed = false;  // it cannot be given back
        };
        App::SharedRewards rewards;
        std::vector<Preselected> preselectedRewards;
    };

    static GameLevelController* Current() { return dynamic_cast<GameLevelController*>(current); }
    GameLevelType LevelType() const override { return GameLevelType::Level; }

    // Called when the goal has been shown to the player.
    void BeginPlay();
    std::vector<Ref<GameQuest>> MissedQuests() const;  // the side quests that are not done
    // One less than three for each of them; it may fall below zero.
    int CalculateLevelStars() const;
    static App::LevelStars GetLevelStarsBitMask(int count) { return App::LevelStars(count < 1 ? 0 : (1 << count) - 1); }

    // After the win: the guaranteed reward, the purple stars that are left, and the possible rewards.
    RewardsOffer OfferRewards();
    // Leaves the level. The player also gets what was free and is not among the chosen rewards.
    void Finish(const App::SharedRewards& chosen);
    void OnLevelQuit() override { SendLevelFinish(0, false); }

    static inline Event<const GameLevelController&> PlayBeganEvent;
    static inline Event<const GameLevelConfig&, App::LevelStars> LevelWinWithStarsEvent;

protected:
    Plan Prepare() override;
    void StartUp() override;
    void Win() override;

private:
    App::SharedRewards GetNotClaimedPurpleStarsAsReward() const;
    RewardsOffer OweRewards();
    Routine FollowPurpleStars();
    void SendLevelFinish(int stars, bool isLevelFinished);

    StatisticsController* statisticsController = nullptr;
    App::GameLevelRewardsProvider::Result rewards;
    RoutineRef followingPurpleStars;
    int numStars = 0;
};

// A lesson before the player has a garden. It pays coins and gems.
class TutorialLevelController : public GameLevelControllerBase {
public:
    GameLevelType LevelType() const override { return GameLevelType::TutorialLevel; }

protected:
    void StartUp() override;
    void Win() override;
};

}  // namespace Game
