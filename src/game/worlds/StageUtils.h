#pragma once

#include "game/worlds/GameStageController.h"

// Questions about the kind of the current stage.
namespace Game::StageUtils {

// Also while the garden is still loading or is being left; false between two stages.
inline bool IsGarden() { return GameStageController::CurrentLevelType() == GameLevelType::Garden; }

}  // namespace Game::StageUtils
