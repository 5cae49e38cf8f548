#include "game/core/board/ContentLayerController.h"

#include "game/core/board/IsometricTransformController.h"
#include "game/core/board/LayerInteractionController.h"

namespace Game {

WORLD_CONTROLLER(AirSpaceContentController)

void ContentLayerController::Prepare() {
    LayerInteractionController& places = *manager->Get<LayerInteractionController>();
    const auto remap = [this](GameEntity& entity) { Remap(entity); };
    const auto remapItem = [this](LayerInteractionComponent& item) { Remap(*item.entity); };
    untilDisposed += places.ItemAddedEvent.Subscribe(remapItem);
    untilDisposed += places.ItemRemovedEvent.Subscribe(remapItem);
    untilDisposed += places.LayerChildChangedEvent.Subscribe(remap);
    untilDisposed += places.SizeUpdateEvent.Subscribe(remap);
}

void ContentLayerController::Dispose() {
    baseMap.Clear();
    BaseGameController::Dispose();
}

void ContentLayerController::RegisterMapper(CellEntityMapper& mapper) {
    additionalMaps.push_back(&mapper);
    Sync(mapper);
}

void ContentLayerController::Sync(CellEntityMapper& mapper) const {
    for (GameEntity* entity : baseMap.GetEntities()) mapper.AddItem(*entity, *baseMap.TryGetArea(*entity));
}

void ContentLayerController::Remap(GameEntity& entity) {
    const FieldArea* known = baseMap.TryGetArea(entity);
    const std::optional<FieldArea> from = known ? std::optional(*known) : std::nullopt;
    const bool belongs = !entity.destroyed && Filter(entity);
    const std::optional<FieldArea> to = belongs ? std::optional(GetAreaInLayer(entity)) : std::nullopt;
    if (from == to) return;

    const auto update = [&](CellEntityMapper& map) { to ? map.AddItem(entity, *to) : map.RemoveItem(entity); };
    update(baseMap);
    for (CellEntityMapper* map : additionalMaps) update(*map);
    if (from) OnAreaFreed(entity, *from);
    if (to) OnAreaTaken(entity, *to);
}

void AirSpaceContentController::Prepare() {
    ContentLayerController::Prepare();
    untilDisposed += manager->Get<IsometricTransformController>()->MoveEvent.Subscribe(
        [this](GameEntity& entity) { Remap(entity); });
}

bool AirSpaceContentController::Filter(const GameEntity& entity) const {
    return !entity.layerInteraction->LayerChild();
}

FieldArea AirSpaceContentController::GetAreaInLayer(const GameEntity& entity) const {
    return LayerInteractionController::GetArea(entity);
}

}  // namespace Game
