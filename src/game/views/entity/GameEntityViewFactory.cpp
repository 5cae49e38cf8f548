#include "game/views/entity/GameEntityViewFactory.h"

#include "app/assets/AssetType.h"
#include "engine/render/Layers.h"
#include "game/data/EntityFactory.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

GameEntityViewFactory::GameEntityViewFactory()
    : BaseViewFactory({.assetTypes = {App::AssetType::EntityView, App::AssetType::Decoration},
                       .packages = Packages::Collected,
                       .isPoolInUse = false,
                       .alwaysPooled = {"HealPower"}}) {}

GameEntityView& GameEntityViewFactory::CreateView(const EntityDescription& description, SceneObject& parent,
                                                  PoolsMap* pool) {
    GameEntityView& view = *BaseViewFactory::CreateView<GameEntityView>(description.view, parent, pool);
    view.SetPreferredLayerId(GetPreferredLayer(description));
    view.Object().localPosition = {};
    view.entityType = description.entityType;
    return view;
}

GameEntityView& GameEntityViewFactory::CreateView(EntityType type, SceneObject& parent, PoolsMap* pool) {
    if (const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type))
        return CreateView(*description, parent, pool);
    GameEntityView& dummy = *CreateDummyView<GameEntityView>(parent, type.ToString());
    dummy.entityType = type;
    return dummy;
}

int GameEntityViewFactory::GetPreferredLayer(const EntityDescription& description) {
    return description.category == EntityCategory::Creature ? ObjectLayer::Keepers : ObjectLayer::Default;
}

}  // namespace Game
