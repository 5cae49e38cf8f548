#pragma once

#include "levels/GameLevelControllers.h"

namespace Game {

// The countdown of a time level. It runs in game time and saves itself every second; all time levels share its slot.
class TimerController : public Component {
public:
    float CurrentTimer() const { return levelTimer.currentTimer; }  // seconds left; may end slightly below zero
    float LevelDuration() const { return levelTimer.levelDuration; }
    float CurrentValueInPercents() const;  // rounded
    bool IsTimerDepleted() const { return isTimerDepleted; }

    bool LoadTimer();  // false, and a timer of zero, when none is saved
    // Sets the timer to the limit of the level's next race.
    void ResetTimer(const GameLevelConfig& config);
    // The time left becomes this much, but never more than the whole race has.
    void IncreaseTimer(float seconds);
    void SetTimerActive(bool value);
    void Save() const;

    void OnUpdate() override;

    float timerSaveInterval = 1;
    FIELDS(TimerController, timerSaveInterval)

private:
    struct LevelTimer {
        float levelDuration = 0, currentTimer = 0;
        FIELDS(LevelTimer, levelDuration, currentTimer)
    };

    Routine SaveNowAndThen();

    LevelTimer levelTimer;
    bool isTimerActive = false, isTimerDepleted = false;
    RoutineRef saving;
};

// A level that is played against the clock, in three races of which each has its own limit and reward. When the time
// runs out the player may buy more.
class GameTimeLevelController : public GameLevelControllerBase {
public:
    static GameTimeLevelController* Current() { return dynamic_cast<GameTimeLevelController*>(current); }
    GameLevelType LevelType() const override { return GameLevelType::TimeLevel; }

    const TimerController& Timer() const { return *timerController; }
    // The reward of the race, set after the win. It may be null.
    const App::SharedReward& StageReward() const { return stageReward; }

    void EnableLevel() override;
    void DisableLevel() override;
    // Play goes on with this many seconds.
    void IncreaseLevelTimer(float seconds);
    // Leaves the level; the garden then opens the map.
    void GiveUp();

    Event<> TimeIsUpEvent;  // the level is no longer active

    void OnUpdate() override;

protected:
    Plan Prepare() override;
    void StartUp() override;
    void OnExitWorld() override;
    void Win() override;

private:
    Routine EndRace();

    TimerController* timerController = nullptr;
    RoutineRef ending;
    App::SharedReward stageReward;
};

// More time for a race that has run out.
class IncreaseTimeProduct final : public App::InGameProduct {
public:
    static constexpr float HARDCODED_TIMER_VALUE = 30;

    // The product is free once, in the first race of the first time level.
    explicit IncreaseTimeProduct(const GameLevelConfig* level);

    void Apply() override;
    std::string_view Action() const override { return "BuyTime"; }
    Orvalib::OAEventParameters GetDescription() const override;
};

}  // namespace Game
