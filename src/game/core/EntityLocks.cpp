#include "game/core/EntityLocks.h"

#include <ranges>

#include "game/core/GameContentLayer.h"

namespace Game {

void EntitiesLockObserver::AddDependency(IEntityLock* lock, LockFilterFunc filter) {
    if (!lock) return LogWarning("Controller must be not null");
    if (dependencies.Contains(lock)) return;

    // A nested observer reports its inner lock in its events. Record the dependency itself instead.
    const auto lockIfAccepted = [this, lock, filter = std::move(filter)](GameEntity& entity, IEntityLock&) {
        if (!filter || filter(entity, *lock)) Lock(entity, *lock);
    };
    for (GameEntity* entity : lock->GetLockedEntities()) lockIfAccepted(*entity, *lock);
    Subscriptions& subscriptions = dependencies[lock];
    subscriptions += lock->OnLocked.Subscribe(lockIfAccepted);
    subscriptions += lock->OnUnlocked.Subscribe([this, lock](GameEntity& entity, auto&) { Unlock(entity, *lock); });
}

void EntitiesLockObserver::AddDependencies(const std::vector<IEntityLock*>& locks) {
    for (IEntityLock* lock : locks)
        if (lock) AddDependency(lock);
}

void EntitiesLockObserver::RemoveDependency(IEntityLock* lock) {
    if (!lock) return LogWarning("Controller must be not null");
    if (!dependencies.Remove(lock)) return;
    const Entities entities = GetLockedEntities();
    for (GameEntity* entity : entities | std::views::reverse) Unlock(*entity, *lock);
}

void EntitiesLockObserver::Dispose() {
    dependencies.Clear();
    locked.Clear();
}

std::vector<IEntityLock*> EntitiesLockObserver::GetLocks(const GameEntity& entity) const {
    const Locked* entry = locked.Find(&entity);
    return entry ? entry->locks : std::vector<IEntityLock*>();
}

Entities EntitiesLockObserver::GetLockedEntities() const {
    Entities entities;
    for (auto [key, entry] : locked) entities.push_back(entry.entity);
    return entities;
}

void EntitiesLockObserver::Lock(GameEntity& entity, IEntityLock& lock) {
    if (entity.destroyed) return;
    Locked& entry = locked[&entity];
    entry.locks.push_back(&lock);
    if (entry.locks.size() > 1) return;
    entry.entity = &entity;
    entry.removal = entity.RemoveEvent.Subscribe([this](GameEntity& removed) { locked.Remove(&removed); });
    OnLocked.Raise(entity, lock);
}

void EntitiesLockObserver::Unlock(GameEntity& entity, IEntityLock& lock) {
    Locked* entry = locked.Find(&entity);
    if (!entry) return;
    if (const auto held = std::ranges::find(entry->locks, &lock); held != entry->locks.end()) entry->locks.erase(held);
    if (!entry->locks.empty()) return;
    locked.Remove(&entity);
    OnUnlocked.Raise(entity, lock);
}

SmartEntityLocker::SmartEntityLocker(std::string analyticsName, GameContentLayer& layer)
    : analyticsName(std::move(analyticsName)), layer(layer) {}

void SmartEntityLocker::SetFilter(const EntityFilter& filter, Owner source) {
    if (whileFiltering.IsEmpty()) {
        whileFiltering += layer.EntityCreatedEvent.Subscribe([this](GameEntity& entity) { Check(entity); });
        whileFiltering += layer.EntityRemovedEvent.Subscribe([this](GameEntity& entity) { Check(entity); });
    }
    filters[source] = filter;
    CheckAll();
}

void SmartEntityLocker::ClearFilter(Owner source) {
    if (filters.Remove(source)) CheckAll();
}

void SmartEntityLocker::ClearAll() {
    filters.Clear();
    CheckAll();
}

Entities SmartEntityLocker::GetLockedEntities() const {
    Entities entities;
    for (GameEntity* entity : locked) entities.push_back(entity);
    return entities;
}

void SmartEntityLocker::CheckAll() {
    for (GameEntity* entity : layer.GetEntities()) Check(*entity);
    if (filters.IsEmpty()) whileFiltering.Clear();
}

void SmartEntityLocker::Check(GameEntity& entity) {
    bool matched = false;
    for (auto [source, filter] : filters)
        matched = matched || (!entity.destroyed && filter.CheckEntity(entity.description));
    if (matched == locked.Contains(&entity)) return;
    if (matched) locked.Add(&entity);
    else locked.Remove(&entity);
    (matched ? OnLocked : OnUnlocked).Raise(entity, *this);
}

}  // namespace Game
