#include "game/keepers/WingsController.h"

#include "game/core/components/PlacementComponents.h"

namespace Game {

WORLD_CONTROLLER(WingsController, wingsController)

float WingsController::GetBaseSpeed(const GameEntity& entity) const {
    const Wings* wings = GetItem(entity);
    return wings ? wings->baseSpeed : 1;
}

void WingsController::UpdateProperties(Wings& item, const EntityDescription& description) {
    item.altitude = description.altitude;
    item.baseSpeed = description.baseSpeed;
}

void WingsController::OnItemAdded(Wings& item) { item.entity->isometric->SetAltitude(item.altitude); }

}  // namespace Game
