#include "game/touch/SelectionController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/storage/StorehouseController.h"
#include "game/touch/PickController.h"
#include "game/touch/TapReactionController.h"

namespace Game {

WORLD_CONTROLLER(SelectionController, selectionController)

void SelectionController::Prepare() {
    // Else a tap on the ground would move it out of its orb.
    untilDisposed += manager->storehouseController->OnLocked.Subscribe([this](GameEntity& entity, IEntityLock&) {
        if (CurrentTarget() == &entity) Deselect();
    });
}

void SelectionController::Activate() {
    GameSystem::Activate();
    whileActive += manager->Get<PickController>()->PointTapEvent.Subscribe([this](Vector3 point) {
        OnPointSelected.Raise(point);
        Deselect();
    });
}

void SelectionController::UpdateProperties(Selectable& item, const EntityDescription& description) {
    item.longTapToSelect = description.selectableLongTap;
}

void SelectionController::OnItemRemoved(Selectable& item) {
    if (current == &item) Deselect();
}

bool SelectionController::OnMessage(const Message& message, GameEntity& entity) {
    if (message == EntityMessage::tap) TrySelect(entity, SelectionType::tap);
    return false;
}

void SelectionController::TrySelect(GameEntity& entity, SelectionType type) {
    if (CurrentTarget() == &entity) {
        afterReaction =
            manager->Get<TapReactionController>()->AfterReactionEvent.Subscribe([this] { DeselectUnlessReacted(); });
        return;
    }
    Deselect();
    if (Selectable* item = GetItem(entity)) Select(*item, type);
}

void SelectionController::DeselectUnlessReacted() {
    afterReaction.End();
    if (!manager->Get<TapReactionController>()->WasReaction()) Deselect();
}

void SelectionController::Select(Selectable& item, SelectionType type) {
    GameEntity& entity = *item.entity;
    if (!manager->Allows(EntityUse::Select, entity)) return LogInfo("can't select: this entity is locked");

    App::PVAnalyticsEvent(App::AEvent::selection, {{"item", entity}, {"type", type}}).Send();
    current = &item;
    item.selected = true;
    ShowSelectionHighlight();
    MakeBusy(entity);
    OnItemSelected.Raise(item);
}

void SelectionController::ShowSelectionHighlight() {
    if (current) HighlightEvent.Raise(*current->entity);
}

void SelectionController::Deselect() {
    Selectable* item = std::exchange(current, nullptr);
    if (!item) return;
    afterReaction.End();
    item->selected = false;
    MakeFree(*item->entity);
    OnItemDeselected.Raise(*item);
}

}  // namespace Game
