#pragma once

#include "engine/animation/Tween.h"

class SpriteMeshRenderer;

namespace Game {

class GameEntity;

// From the colour that it has now.
Tween DOColor(SpriteMeshRenderer& renderer, Color colorTo, float duration);

// Move an entity over the grid, which it reports as any move. The grounded one leaves its altitude alone.
Tween DOPosition(GameEntity& entity, Vector3 positionTo, float duration);
Tween DOGroundedPosition(GameEntity& entity, Vector3 positionTo, float duration);

}  // namespace Game
