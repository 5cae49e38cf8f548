#include "game/core/EntityMetaDataController.h"

#include "framework/utils/TimeTools.h"

namespace Game {

WORLD_CONTROLLER(EntityMetaDataController, metadataController)

void EntityMetaDataController::ApplyName(GameEntity& entity, std::string name) {
    entity.metaData->name = std::move(name);
    NameUpdateEvent.Raise(entity);
}

void EntityMetaDataController::SetInitialState(GameEntityMetaData& item, const EntityDescription&) {
    item.creationTimestamp = Orvalib::TimeTools::Now();
}

}  // namespace Game
