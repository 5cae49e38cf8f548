/*
 * Copies altitude and speed from an entity's description into its Wings, and lifts the entity to
 * that altitude when the component is added and again when the rest controller lets it go.
 */
#include "game/keepers/WingsController.h"

#include "game/core/components/PlacementComponents.h"
#include "game/keepers/rest/RestController.h"

namespace Game {

WORLD_CONTROLLER(WingsController)

float WingsController::GetBaseSpeed(const GameEntity& entity) const {
    const Wings* wings = GetItem(entity);
    return wings ? wings->baseSpeed : 1;
}

void WingsController::Activate() {
    GameSystem::Activate();
    // A keeper lands to go through the door of its home.
    whileActive += manager->restController->OnUnlocked.Subscribe([this](GameEntity& entity, IEntityLock&) {
        // The event may concern an entity without wings, whose altitude is left alone.
        if (const Wings* wings = GetItem(entity)) entity.isometric->SetAltitude(wings->altitude);
    });
}

void WingsController::UpdateProperties(Wings& item, const EntityDescription& description) {
    item.altitude = description.altitude;
    item.baseSpeed = description.baseSpeed;
}

void WingsController::OnItemAdded(Wings& item) { item.entity->isometric->SetAltitude(item.altitude); }

}  // namespace Game
