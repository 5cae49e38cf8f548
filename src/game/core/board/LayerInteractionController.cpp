#include "game/core/board/LayerInteractionController.h"

#include "game/core/board/CellConflictSolver.h"
#include "game/data/EntityFactory.h"

namespace Game {

WORLD_CONTROLLER(LayerInteractionController)

FieldArea LayerInteractionController::GetAreaInField(const GameEntity& entity) {
    const LayerInteractionComponent& place = *entity.layerInteraction;
    return place.LayerChild() ? GetArea(place.SnapTarget(), entity) : FieldArea{place.SnapTarget()};
}

FieldArea LayerInteractionController::GetArea(Cell root, const GameEntity& entity) {
    return {root, entity.layerInteraction->size.x, entity.layerInteraction->size.y};
}

FieldArea LayerInteractionController::GetArea(Cell root, EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description ? FieldArea{root, description->size.x, description->size.y} : FieldArea{root};
}

std::optional<FieldArea> LayerInteractionController::TryGetArea(std::string_view entityId) const {
    const LayerInteractionComponent* item = GetItem(entityId);
    return item ? std::optional(GetArea(*item->entity)) : std::nullopt;
}

bool LayerInteractionController::IsLayerChild(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description && description->InLayer();
}

void LayerInteractionController::ChangeSize(GameEntity& entity, Vector2Int size) {
    LayerInteractionComponent* item = GetItem(entity);
    if (!item) return;
    item->size = size;
    SizeUpdateEvent.Raise(entity);
    manager->Get<CellConflictSolver>()->SolveNewEntity(entity);
}

void LayerInteractionController::SetInitialState(LayerInteractionComponent& item,
                                                 const EntityDescription& description) {
    item.size = description.size;
    item.layerChild = description.InLayer();
}

void LayerInteractionController::OnItemAdded(LayerInteractionComponent& item) {
    item.system = this;
    // The entity may have been saved while it was moving to its cell.
    if (item.LayerChild()) item.entity->SetCell(item.SnapTarget());
}

}  // namespace Game
