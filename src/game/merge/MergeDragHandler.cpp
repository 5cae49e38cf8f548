#include "game/merge/MergeDragHandler.h"

#include "game/core/GameContentLayer.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"

namespace Game {

void MergeDragHandler::Activate() {
    DragController& drag = *manager.dragController;
    whileActive += drag.DragStartEvent.Subscribe([this](GameEntity& entity) { OnDragStart(entity); });
    whileActive += drag.DragUpdateEvent.Subscribe([this](GameEntity& entity) { OnDrag(entity); });
    whileActive += drag.DragCompleteEvent.Subscribe([this](GameEntity& entity) { OnDragEnd(entity, true); });
    whileActive += drag.DragAbortEvent.Subscribe([this](GameEntity& entity) { OnDragEnd(entity, false); });
    whileActive +=
        manager.contentLayer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { OnEntityRemoved(entity); });
    whileActive += manager.storehouseController->OnLocked.Subscribe(
        [this](GameEntity& entity, IEntityLock&) { OnEntityRemoved(entity); });
    // A partner may be pushed aside while the finger rests.
    whileActive +=
        manager.Get<LayerInteractionController>()->SnapTargetChangedEvent.Subscribe([this](GameEntity& entity) {
            if (combination && std::ranges::count(combination->GetSecondaryEntities(), &entity) > 0) Rebuild();
        });
}

void MergeDragHandler::Deactivate() {
    whileActive.Clear();
    FinishDrag(false);
}

void MergeDragHandler::OnDragStart(GameEntity& entity) {
    FinishDrag(false);
    combination = handler.TryCreateCombination(entity, MergeType::forward);
    if (combination) Hold();
}

void MergeDragHandler::OnDrag(GameEntity& entity) {
    if (!combination) return OnDragStart(entity);
    if (combination->target != &entity) return;
    if (entity.Get<Mergeable>()->IsMergeRestrictedByRoot()) return FinishDrag(false);
    if (manager.dragController->LandingOf(entity) != combination->rootCell || combination->inAir) Rebuild();
}

// An entity moved by a tap may arrive while another one is being dragged. It then gets a group of its own.
void MergeDragHandler::OnDragEnd(GameEntity& entity, bool complete) {
    if (!combination) return;
    if (combination->target == &entity) return FinishDrag(complete);
    if (const auto arrived = complete ? handler.TryCreateCombination(entity, MergeType::automatic) : std::nullopt)
        CompleteEvent.Raise(*arrived);
}

void MergeDragHandler::OnEntityRemoved(GameEntity& entity) {
    if (!combination || std::ranges::count(combination->items, &entity) == 0) return;
    if (combination->target == &entity) FinishDrag(false);
    else Rebuild();
}

void MergeDragHandler::FinishDrag(bool complete) {
    if (!combination) return;
    Release();
    MergeCombination landed = *std::exchange(combination, {});
    GroupChangedEvent.Raise();
    if (!complete) return;
    handler.UpdateCombination(landed, MergeType::automatic);
    CompleteEvent.Raise(landed);
}

void MergeDragHandler::Rebuild() {
    Release();
    handler.UpdateCombination(*combination, MergeType::automatic);
    Hold();
}

void MergeDragHandler::Hold() {
    for (GameEntity* member : combination->items) manager.mergeController->MakeBusy(*member);
    GroupChangedEvent.Raise();
}

void MergeDragHandler::Release() {
    for (GameEntity* member : combination->items) manager.mergeController->MakeFree(*member);
}

}  // namespace Game
