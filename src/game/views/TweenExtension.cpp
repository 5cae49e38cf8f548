#include "game/views/TweenExtension.h"

#include "game/core/GameEntity.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

Tween DOPosition(GameEntity& entity, Vector3 positionTo, float duration) {
    return Tween::To(
        entity, [&entity] { return entity.isometric->Position(); },
        [&entity](Vector3 at) { entity.isometric->SetPosition(at); }, positionTo, duration);
}

Tween DOGroundedPosition(GameEntity& entity, Vector3 positionTo, float duration) {
    return Tween::To(
        entity, [&entity] { return entity.isometric->GroundedPosition(); },
        [&entity](Vector3 at) { entity.isometric->SetGroundedPosition(at); }, positionTo, duration);
}

}  // namespace Game
