/*
 * Changes where an entity is and which cells it takes, and tells others about it. Each setter
 * stores the new value before it raises events, so listeners that read the component see the new
 * state and get the old one as an argument where they need it. The controller behind `system`
 * hears of a change before the component's own listeners do.
 */
#include "game/core/components/PlacementComponents.h"

#include "game/core/GameManager.h"
#include "game/core/board/IsometricTransformController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"

namespace Game {

void IsometricTransform::SetPosition(Vector3 to) {
    constexpr float sameWithin = 0.00001f;
    // Differences below the threshold are dropped: neither the position nor the listeners change.
    if (glm::distance(position, to) < sameWithin) return;
    const Vector3 from = std::exchange(position, to);
    if (system) system->OnMoved(*entity);
    MoveEvent.Raise(*this, from, to);
}

void IsometricTransform::SetAltitude(float altitude) {
    SetPosition({position.x, position.y, altitude});
    ChangeAltitudeEvent.Raise(*this);
}

void LayerInteractionComponent::SetLayerChild(bool onGround) {
    // Setting the same value again raises nothing.
    if (std::exchange(layerChild, onGround) == onGround) return;
    if (system) system->LayerChildChangedEvent.Raise(*entity);
    if (entity) OnLayerChildInteractionChange.Raise(*entity, onGround);
}

void LayerInteractionComponent::SetSnapTarget(Cell to) {
    const Cell from = std::exchange(snapTarget, to);
    if (from == to) return;
    if (system) system->SnapTargetChangedEvent.Raise(*entity);
    // Without an entity the new target is still stored, but there is nobody to report it for.
    if (entity) OnSnapTargetChanged.Raise(*entity, from, to);
}

EntityAnimationAwaiter LayerInteractionComponent::SnapToGrid() {
    if (!entity->view || !GameManager::current->GameStarted()) {
        // No tween runs here, so the caller gets an empty awaiter.
        entity->SetPosition(snapTarget);
        return {};
    }
    const TweenConfig& snap = AnimationsConfig::Current().snapToGrid;
    return entity->view->MoveTo(snapTarget, snap.duration, snap.ease);
}

}  // namespace Game
