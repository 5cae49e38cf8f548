#pragma once

#include "game/worlds/GameStageController.h"

namespace Game {

struct GameLevelConfig;

// A short world with a goal. It begins anew each time it is entered, unless the game ended in the middle of it.
class GameLevelControllerBase : public GameStageController {
public:
    static inline GameLevelConfig* ConfigToLoad = nullptr;  // by the next level that starts

    // The application records a win, and after the exit leads the player on.
    static inline Event<const GameLevelConfig&> LevelWonEvent;
    static inline Event<> LevelExitEvent;

    void LevelWonGameInvoke() { LevelWonEvent.Raise(*gameLevelConfig); }
    void ExitLevel() { LevelExitEvent.Raise(); }

    // Giving up costs the run, so the interface asks the player first.
    void RunWorldExitCommand() override { ExitRequestedEvent.Raise(*this); }
    static inline Event<GameLevelControllerBase&> ExitRequestedEvent;

    // It began from its design.
    bool Reset() const { return !resumed; }

protected:
    Plan Prepare() override;
    void StartUp() override;

    GameLevelConfig* gameLevelConfig = nullptr;
};

// A numbered level of the map.
class GameLevelController : public GameLevelControllerBase {
public:
    GameLevelType LevelType() const override { return GameLevelType::Level; }

protected:
    Plan Prepare() override;
};

// A level that is played against the clock.
class GameTimeLevelController : public GameLevelControllerBase {
public:
    GameLevelType LevelType() const override { return GameLevelType::TimeLevel; }

protected:
    void StartUp() override;
    void OnExitWorld() override;
};

// A lesson before the player has a garden.
class TutorialLevelController : public GameLevelControllerBase {
public:
    GameLevelType LevelType() const override { return GameLevelType::TutorialLevel; }
};

}  // namespace Game
