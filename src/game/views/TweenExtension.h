#pragma once

#include "engine/animation/Tween.h"

namespace Game {

class GameEntity;

// Move an entity over the grid, which it reports as any move. The grounded one leaves its altitude alone.
Tween DOPosition(GameEntity& entity, Vector3 positionTo, float duration);
Tween DOGroundedPosition(GameEntity& entity, Vector3 positionTo, float duration);

}  // namespace Game
