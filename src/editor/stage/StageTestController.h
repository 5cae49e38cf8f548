#pragma once

#include <memory>

#include "game/stage/GameStageController.h"

namespace Game {
struct GameLevelConfig;
}

namespace Editor {

// Test play: the edited level as a real one. It always begins from its design, saves nothing, and leads back to the
// editor.
class StageTestController : public Game::GameStageController {
public:
    static inline Event<> ExitEvent;

    // To bring back a situation: the running stage's state as JSON, and a new start of the test level with that state
    // merged into its design. A clipboard without a state changes nothing.
    static void SaveStateToClipboard();
    static void ResetWithClipboardState();

    void Exit() { ExitEvent.Raise(); }
    void RunWorldExitCommand() override { Exit(); }
    Game::GameLevelType LevelType() const override { return Game::GameLevelType::EditorTestLevel; }

private:
    Plan Prepare() override;
    void StartUp() override;
    void UpdateState(Game::GameWorldState& state) override;
    bool IsPersistenceSavingEnabled() const override { return false; }

    std::shared_ptr<Game::GameLevelConfig> config;
};

}  // namespace Editor
