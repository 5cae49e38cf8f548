#include "game/merge/InteractiveController.h"

#include "game/core/GameManager.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/entity/ViewComponent.h"
#include "game/views/ground/MistDrawer.h"

namespace Game {
namespace {

void LiftAboveMist(GameEntity& entity) {
    if (!entity.view) return;
    entity.view->SetAboveMist(true);
    const MistDrawer* mist = MistDrawer::Current();
    int order = entity.view->SortingOrder();
    for (const Cell cell : LayerInteractionController::GetAreaInField(entity))
        if (const MistView* billow = mist ? mist->TryGetItem(cell) : nullptr)
            order = std::max(order, billow->GetSortingOrder() + 1);
    GameManager::current->viewController->SetSorting(entity, order);
}

}  // namespace

OrderedMap<GameEntity*, Interactive> InteractiveController::GetEntities() const {
    OrderedMap<GameEntity*, Interactive> entities;
    for (const Ref<GameEntity>& entity : allEntities)
        if (entity && HasItem(entity->id)) entities[entity.Get()] = *TryGetItem(entity->id);
    return entities;
}

void InteractiveController::LoadFrom(const GameWorldState& state) {
    runtimeState = state.interactives;
    allEntities.clear();
    aboveMistEntities.clear();

    GameContentLayer& layer = *GameManager::current->contentLayer;
    for (const auto [id, record] : runtimeState.map) {
        GameEntity* entity = layer.GetEntity(id);
        if (!entity && record.visibleUnderMist && (entity = layer.TryCreateAboveMist(id)))
            aboveMistEntities.push_back(entity);
        if (entity) allEntities.push_back(entity);
    }
}

void InteractiveController::Play() {
    GameContentLayer& layer = *GameManager::current->contentLayer;
    subscriptions.Clear();
    subscriptions += layer.EntityCreatedEvent.Subscribe([this](GameEntity& entity) { OnEntityCreated(entity); });
    subscriptions += layer.EntityRemovedEvent.Subscribe([this](GameEntity& entity) { OnEntityRemoved(entity); });
    for (const Ref<GameEntity>& entity : aboveMistEntities)
        if (entity) LiftAboveMist(*entity);
}

void InteractiveController::OnEntityCreated(GameEntity& entity) {
    const Interactive* record = TryGetItem(entity.id);
    if (!record || std::ranges::count(allEntities, Ref(&entity)) > 0) return;
    allEntities.push_back(&entity);
    InteractiveEntityCreatedEvent.Raise(entity, *record);
}

void InteractiveController::OnEntityRemoved(GameEntity& entity) {
    if (!HasItem(entity.id) || std::erase(allEntities, Ref(&entity)) == 0) return;
    Remove(entity.id);
    InteractiveEntityRemovedEvent.Raise(entity);
}

}  // namespace Game
