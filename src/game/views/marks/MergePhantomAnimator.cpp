#include "game/views/marks/MergePhantomAnimator.h"

#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/marks/ArrowPointersController.h"

namespace Game {

MergePhantomAnimator::MergePhantomAnimator(GameManager& manager, EntityType entityType, Cells cells, Cell root)
    : manager(manager),
      entityType(entityType),
      hardcodedCombinationCells(std::move(cells)),
      hardcodedCombination(FixedGroup(root)) {
    DragController& drag = *manager.dragController;
    subscriptions += drag.DragStartEvent.Subscribe([this](GameEntity&) { Stop(); });
    subscriptions += drag.DragCompleteEvent.Subscribe([this](GameEntity&) { Restart(); });
    subscriptions += drag.DragAbortEvent.Subscribe([this](GameEntity&) { Restart(); });
    subscriptions += manager.mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
        if (merge.fromEntityDescription.entityType == this->entityType) Stop();
    });
    Restart();
}

void MergePhantomAnimator::Shutdown() {
    subscriptions.Clear();
    Stop();
}

std::optional<MergePhantomAnimator::Group> MergePhantomAnimator::GroupAround(GameEntity& entity) const {
    const std::optional<MergeCombination> group = manager.mergeController->TryCreateCombination(entity);
    if (!group) return std::nullopt;
    return Group{{group->items.begin(), group->items.end()}, group->rootCell, group->mergeAvailable};
}

std::optional<MergePhantomAnimator::Group> MergePhantomAnimator::FixedGroup(Cell root) const {
    Entities named = manager.gameFieldController->GetEntities(hardcodedCombinationCells);
    std::erase_if(named, [this](const GameEntity* entity) { return !manager.mergeController->IsMergeable(*entity); });
    std::optional<Group> group = named.empty() ? std::nullopt : GroupAround(*named.front());
    if (!group) return std::nullopt;
    group->rootCell = root;
    group->items.insert(group->items.end(), named.begin(), named.end());
    return group;
}

bool MergePhantomAnimator::FixedGroupStands() const {
    return hardcodedCombination &&
           std::ranges::all_of(hardcodedCombination->items, [this](const Ref<GameEntity>& item) {
               return item && !item->destroyed && std::ranges::count(hardcodedCombinationCells, item->GetCell()) > 0;
           });
}

std::optional<MergePhantomAnimator::Group> MergePhantomAnimator::BestGroup() const {
    std::optional<Group> best;
    for (GameEntity* entity : manager.contentLayer->GetEntities(entityType)) {
        if (manager.gameFieldController->IsEntityLocked(*entity) || (entity->view && !entity->view->IsNotMoving()))
            continue;
        std::optional<Group> group = GroupAround(*entity);
        if (group && (!best || group->items.size() > best->items.size())) best = std::move(group);
    }
    return best;
}

void MergePhantomAnimator::Restart() {
    Stop();
    const std::optional<Group> group = FixedGroupStands() ? hardcodedCombination : BestGroup();
    if (!group || group->mergeAvailable || !manager.Get<CustomFxController>()) return;

    for (GameEntity* entity : manager.contentLayer->GetEntities(entityType)) {
        if (manager.gameFieldController->IsEntityLocked(*entity) || std::ranges::count(group->items, Ref(entity)) > 0)
            continue;
        MergePhantomFx* phantom = manager.Get<CustomFxController>()->Create<MergePhantomFx>();
        if (!phantom) return;
        phantom->SetEntityType(entityType);
        phantom->SetTargetCell(group->rootCell);
        phantom->hand->Object().SetActive(fxAnimations.empty());
        phantom->Play(entity->layerInteraction->SnapTarget());
        fxAnimations.push_back(phantom);
    }
    if (!fxAnimations.empty()) hand = manager.arrowsController->ghostsPoint.Hold(this, true);
}

void MergePhantomAnimator::Stop() {
    hand.End();
    for (const Ref<MergePhantomFx>& phantom : std::exchange(fxAnimations, {}))
        if (phantom) manager.Get<CustomFxController>()->Remove(*phantom);
}

}  // namespace Game
