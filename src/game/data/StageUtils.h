#pragma once

#include "engine/core/Event.h"
#include "game/data/GameLevelType.h"

namespace Game {

class CameraController;
class GameStageController;
struct GameStageConfig;

// Who wants the world saved; each is a bit of a mask.
ENUM(SaveRequestType, Nothing = 0, Game = 1, Scenario = 2, AutoSaving = 4, All = -1)

// Where the player is, and how to save that place: all that the catalogue and the rules of a world ask of the current
// stage. The GameStageController lies above them and answers.
class StageUtils {
public:
    static bool IsWorldActive();
    // The kind of the running stage; None without a stage.
    static GameLevelType CurrentLevelType();
    // Also while the garden is still loading or is being left; false between two stages.
    static bool IsGarden() { return CurrentLevelType() == GameLevelType::Garden; }
    // None, and empty, until its world is being built.
    static const GameStageConfig* CurrentConfig();
    static std::string_view CurrentId();
    static CameraController* CurrentCamera();

    // Saves the current stage, if there is one. A deed that changes the board calls it in the frame in which it changes
    // the profile; a kill then loses both or neither.
    static void SaveWorld(SaveRequestType type = SaveRequestType::Game);
    // For what was paid for: no saving mask holds this save back. The game itself sets none.
    static void SaveWorldAlways() { SaveWorld(SaveRequestType::Nothing); }

    // The world is built, and its first frame comes next. Who counts what happens in it begins here, for all that fell
    // due while the player was away happens in that frame.
    static inline Event<GameStageController&> WorldStartEvent;
    static inline Event<GameStageController&> WorldEnterEvent;  // the world is built and runs
    static inline Event<GameStageController&> WorldExitEvent;   // it is still whole
};

}  // namespace Game
