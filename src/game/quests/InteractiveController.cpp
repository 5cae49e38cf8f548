#include "game/quests/InteractiveController.h"

#include "game/core/GameManager.h"
#include "game/core/view/ViewComponent.h"

namespace Game {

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
    for (const Ref<GameEntity>& entity : aboveMistEntities) {
        if (!entity || !entity->view) continue;
        entity->view->SetAboveMist(true);
        entity->view->SortAboveMist();
    }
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
