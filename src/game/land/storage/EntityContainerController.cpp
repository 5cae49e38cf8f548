#include "game/land/storage/EntityContainerController.h"

#include "game/core/GameContentLayer.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {

WORLD_CONTROLLER(EntityContainerController)

void EntityContainerController::Prepare() {
    layer->packIntoOrb = [this](EntityType type, const EntityPack& items, Cell cell) {
        return CreateContainer(type, items, cell);
    };
}

GameEntity* EntityContainerController::CreateContainer(EntityType containerType, EntityPack content, Cell cell) const {
    GameEntity* container = content.empty() ? nullptr : layer->Create(containerType, cell);
    if (!container) return nullptr;
    EntityStorage* storage = manager->storehouseController->AnySource(*container);
    if (!storage) {
        LogError("{} is no container: it has no storage", containerType);
        container->Remove();
        return nullptr;
    }
    storage->Restore(std::move(content));
    return container;
}

}  // namespace Game
