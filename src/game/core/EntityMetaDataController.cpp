#include "game/core/EntityMetaDataController.h"

#include "app/AppManager.h"
#include "app/localization/PVLoc.h"
#include "framework/utils/TimeTools.h"
#include "game/data/EntityDescription.h"
#include "game/data/NamesManager.h"

namespace Game {

WORLD_CONTROLLER(EntityMetaDataController)

std::string EntityMetaDataController::GetName(const GameEntity& entity) {
    return entity.metaData->name.empty() ? App::PVLoc::EntityName(entity.Type().ToString()) : entity.metaData->name;
}

void EntityMetaDataController::ApplyName(GameEntity& entity, std::string name, bool byChance) {
    entity.metaData->namedByChance = byChance || name.empty();
    entity.metaData->name = std::move(name);
    NameUpdateEvent.Raise(entity);
}

void EntityMetaDataController::SetInitialState(GameEntityMetaData& item, const EntityDescription& description) {
    if (description.canHaveName) {
        if (HardcodedNextName) item.name = Orvalib::Loc::Str(*std::exchange(HardcodedNextName, {}));
        else item.name = App::AppManager::namesManager->GetNewName();
        item.namedByChance = true;
    }
    item.creationTimestamp = Orvalib::TimeTools::Now();
}

}  // namespace Game
