#pragma once

#include "devtools/playtests/PlayTestGenerators.h"
#include "game/stage/GameStageController.h"

namespace Game {

using PlayTestProvider = std::shared_ptr<const IPlayTestConfigProvider>;

// Leaves the current stage for a generated world. That goes on where it was left, unless `restart` is set.
void LoadPlayTestLevel(PlayTestProvider provider, bool restart);

// The stage of a generated world. Keepers do not wander in it, and its exit leads to the garden.
class PlayTestLevelController : public GameStageController {
public:
    GameLevelType LevelType() const override { return GameLevelType::TestLocation; }
    void ExitLevel();
    void RunWorldExitCommand() override { ExitLevel(); }

    PlayTestProvider currentConfigProvider;

private:
    Plan Prepare() override;
    void StartUp() override;

    std::unique_ptr<GameStageConfig> config;
};

}  // namespace Game
