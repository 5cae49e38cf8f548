#include "game/core/board/IsometricTransformController.h"

#include "game/core/IsometricWorld.h"
#include "game/core/board/LayerInteractionController.h"

namespace Game {

WORLD_CONTROLLER(IsometricTransformController)

void IsometricTransformController::Prepare() {
    untilDisposed += manager->Get<LayerInteractionController>()->SizeUpdateEvent.Subscribe(
        [this](GameEntity& entity) { Place(entity); });
}

void IsometricTransformController::OnItemAdded(IsometricTransform& item) {
    item.system = this;
    Place(*item.entity);
}

void IsometricTransformController::Place(GameEntity& entity) const {
    const Vector3 middle = entity.Position() + entity.layerInteraction->PivotOffset();
    entity.Object().localPosition = manager->isometricWorld->GridToGlobal(middle);
}

void IsometricTransformController::OnMoved(GameEntity& entity) {
    Place(entity);
    MoveEvent.Raise(entity);
}

}  // namespace Game
