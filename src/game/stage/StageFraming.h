#pragma once

#include "game/core/CameraState.h"
#include "game/data/GameLevelType.h"

namespace Game {

struct GameWorldConfig;

// Where the camera stands when a stage begins from its design, on a screen of the present shape. A level shows its
// whole board, clear of the HUD, or the middle of one that would be too small. The garden and the event island show
// their designed view on the screen's shorter side.
CameraState OpeningView(const GameWorldConfig& design, GameLevelType type);
// The same, but with the whole board of every level. The player may zoom out at least so far.
CameraState FarthestView(const GameWorldConfig& design, GameLevelType type);

}  // namespace Game
