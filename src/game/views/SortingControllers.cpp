#include "game/views/SortingControllers.h"

#include "game/core/GameManager.h"
#include "game/core/board/IsometricTransformController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/EntityDescription.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/ground/MistDrawer.h"

namespace Game {

WORLD_CONTROLLER(Sorting2DController)
WORLD_CONTROLLER(Sorting3DController)

void Sorting2DController::Prepare() {
    untilDisposed += manager->Get<IsometricTransformController>()->MoveEvent.Subscribe([this](GameEntity& entity) {
        if (Sorting2D* item = entity.Get<Sorting2D>()) OnItemAdded(*item);
    });
}

bool Sorting2DController::HasComponent(const EntityDescription& description) const {
    return description.category != EntityCategory::Creature;
}

void Sorting2DController::UpdateProperties(Sorting2D& item, const EntityDescription& description) {
    constexpr int overRows = 5000;  // GetOrder gives less on every board
    if (description.orb) item.sortingOffset = overRows;
}

void Sorting2DController::OnItemAdded(Sorting2D& item) {
    manager->Get<EntityRenderingController>()->SetSorting(*item.entity,
                                                          item.sortingOffset + GetOrder(item.entity->WorldPosition()));
}

bool Sorting3DController::HasComponent(const EntityDescription& description) const {
    return description.category == EntityCategory::Creature;
}

void Sorting3DController::OnWorldUpdate() {
    constexpr int overRows = 10000;  // Sorting2DController gives less to whatever else flies
    // By insertion: the list is nearly in order from the last frame, and those at one height keep their places.
    const auto height = [](const GameEntity* keeper) { return keeper->WorldPosition().y; };
    for (auto next = sortedList.begin(); next != sortedList.end(); ++next)
        std::rotate(std::ranges::upper_bound(sortedList.begin(), next, height(*next), std::greater(), height), next,
                    next + 1);
    for (std::size_t i = 0; i < sortedList.size(); ++i)
        manager->Get<EntityRenderingController>()->SetSorting(*sortedList[i], overRows + static_cast<int>(i));
}

void SetSortingAboveMist(GameEntity& entity) {
    GameManager* manager = GameManager::current;
    const MistDrawer* drawer = MistDrawer::Current();
    if (!manager || !drawer || !entity.view) return;
    int order = entity.view->SortingOrder();
    for (const Cell cell : manager->Get<LayerInteractionController>()->GetAreaInField(entity))
        if (const MistView* mist = drawer->TryGetItem(cell)) order = std::max(order, mist->GetSortingOrder() + 1);
    manager->Get<EntityRenderingController>()->SetSorting(entity, order);
}

}  // namespace Game
