#include "game/core/GameSystem.h"

#include "game/core/GameContentLayer.h"
#include "game/core/GameWorldState.h"

namespace Game {

void IGameEntitySystem::PreInit(GameManager& owner) {
    BaseGameController::PreInit(owner);
    externalDependencies.emplace("externalDependencies", *layer);
}

void IGameEntitySystem::SetExternalLock(Owner responsible, const EntityFilter& filter) {
    externalDependencies->SetFilter(filter, responsible);
}

void IGameEntitySystem::RemoveExternalLocks(Owner responsible) { externalDependencies->ClearFilter(responsible); }

bool IGameEntitySystem::HasItem(const GameEntity& entity) const { return ComponentOf(&entity); }

GameEntityComponent* IGameEntitySystem::ComponentOf(const GameEntity* entity) const {
    const GameEntity::Slot* slot = entity ? entity->Find(kind) : nullptr;
    return slot && slot->system ? slot->component.get() : nullptr;
}

GameEntityComponent* IGameEntitySystem::ComponentOf(std::string_view id) const {
    return ComponentOf(layer->GetEntityEvenIfUnfinished(id));
}

void IGameEntitySystem::LoadFrom(const GameWorldState& state) {
    loadedState = savedType ? state.entities.Find(*savedType) : nullptr;
}

void IGameEntitySystem::SaveTo(GameWorldState& state) {
    IGameSystemState* target = savedType ? state.entities.Find(*savedType) : nullptr;
    if (!target) return;
    // Entities lie all over the memory. Asked for one after the other, they are fetched side by side.
    std::vector<std::string_view> ids;
    ids.reserve(items.size());
    for (const GameEntityComponent* item : items) ids.push_back(item->entity->id);
    for (std::size_t i = 0; i < items.size(); ++i) target->SetState(ids[i], items[i]).OnSaved();
}

void IGameEntitySystem::OnEntityCreated(GameEntity& entity, bool restored) {
    if (!HasComponent(entity.description)) return;
    GameEntityComponent& component = *entity.components.emplace_back(kind, this, Make()).component;
    component.entity = &entity;
    items.push_back(&component);

    const GameEntityComponent* saved = restored && loadedState ? loadedState->GetState(entity.id) : nullptr;
    if (saved) Copy(*savedType, dynamic_cast<void*>(&component), dynamic_cast<const void*>(saved));
    Configure(component, !saved);
}

void IGameEntitySystem::Forget(GameEntityComponent& component) {
    // Search from the end: short-lived entities are the newest ones.
    items.erase(std::find(items.rbegin(), items.rend(), &component).base() - 1);
    std::ranges::find(component.entity->components, kind, &GameEntity::Slot::kind)->system = nullptr;
}

}  // namespace Game
