#include "editor/tools/ContentLayerProxy.h"

#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/land/TerrainController.h"

using namespace Game;

namespace Editor {

ContentLayerProxy::ContentLayerProxy(GameManager& manager) : world(manager) {
    GameContentLayer& layer = *world.contentLayer;
    for (GameEntity* entity : layer.GetEntities()) SyncEntity(*entity);
    subscriptions += layer.EntityCreatedEvent.Subscribe([this](GameEntity& entity) { SyncEntity(entity); });
    subscriptions += layer.EntityRemovedEvent.Subscribe([this](GameEntity& entity) { UnregisterEntity(entity); });
    const auto updateLooks = [this](Cell cell) {
        for (GameEntity* entity : GetCellContent(cell, false))
            world.Get<TerrainController>()->UpdateEntity(*entity, false);
    };
    subscriptions += world.terrainLayer->UpdateCellTileEvent.Subscribe(updateLooks);
    subscriptions += world.terrainLayer->ClearCellTileEvent.Subscribe(updateLooks);
}

Entities ContentLayerProxy::GetCellContent(Cell cell, bool flying) const {
    const Map& map = flying ? airMap : groundMap;
    const auto found = map.find(cell);
    return found == map.end() ? Entities() : found->second;
}

GameEntity* ContentLayerProxy::GetCellOnlyContent(Cell cell, bool flying) const {
    const Entities content = GetCellContent(cell, flying);
    return content.empty() ? nullptr : content.front();
}

void ContentLayerProxy::Create(EntityType type, Cell cell) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    if (!description || std::ranges::count(GetCellContent(cell, !description->InLayer()), type, &GameEntity::Type) > 0)
        return;
    world.contentLayer->Create(type, cell);
}

void ContentLayerProxy::Clear(Cell cell, const std::function<bool(const GameEntity&)>& predicate) {
    for (const bool flying : {false, true})
        for (GameEntity* entity : GetCellContent(cell, flying))
            if (predicate(*entity)) entity->Remove();
}

void ContentLayerProxy::SyncEntity(GameEntity& entity) {
    UnregisterEntity(entity);
    Map& map = entity.layerInteraction->LayerChild() ? groundMap : airMap;
    for (const Cell cell : covered[&entity] = LayerInteractionController::GetArea(entity).GetCells())
        map[cell].push_back(&entity);
    world.Get<TerrainController>()->UpdateEntity(entity, false);
}

void ContentLayerProxy::UnregisterEntity(GameEntity& entity) {
    const auto cells = covered.extract(&entity);
    if (!cells) return;
    for (const Cell cell : cells.mapped())
        for (Map* map : {&groundMap, &airMap})
            if (const auto found = map->find(cell); found != map->end()) std::erase(found->second, &entity);
}

}  // namespace Editor
