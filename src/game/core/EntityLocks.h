#pragma once

#include <functional>

#include "engine/core/OwnerMap.h"
#include "game/core/GameEntity.h"
#include "game/data/EntityFilter.h"

namespace Game {

// What can happen to an entity. A controller that is busy with the entity prevents some of it: WorldControllers.cpp
// lists what.
enum class EntityUse {
    // The player does it:
    Drag,
    Select,
    Merge,
    Sell,
    Collect,  // taps money
    Absorb,   // taps dew, or points of a live event
    Command,  // sends a keeper to a job

    // A keeper does it:
    Roam,  // finds itself something to do
    Work,  // begins a job; one that has begun goes on
    Carry,
    Guide,      // begins to show the player something
    StayGuide,  // goes on with that
    ClearMist,
    GoToBed,
    Sleep,

    // It happens to a thing:
    Wake,     // it stands in the open, on living ground
    Harvest,  // or a keeper builds it
    Inhabit,  // keepers sleep in it
    Grow,
    Water,  // from a cloud, which is held likewise
    Produce,
    Manufacture,
    Extract,
    Visit,  // by a butterfly
    Drift,  // as fluff
    Push,   // aside, by what lands there
    Cover,  // by a keeper or a large thing before it, which a finger would hit
};

// Something that holds entities for a while, so that others leave them alone: a drag, a merge, dry ground, mist.
// Whoever respects a lock follows it with an observer.
class IEntityLock {
public:
    virtual std::string AnalyticsName() const = 0;
    virtual Entities GetLockedEntities() const = 0;

    Event<GameEntity&, IEntityLock&> OnLocked;
    Event<GameEntity&, IEntityLock&> OnUnlocked;

protected:
    ~IEntityLock() = default;
};

// The locks that one feature respects, taken together. It tells of an entity's first lock and of the end of its last,
// with the lock that caused it. A removed entity is forgotten without a word.
class EntitiesLockObserver final : public IEntityLock {
public:
    using LockFilterFunc = std::function<bool(GameEntity& entity, IEntityLock& lock)>;

    // What the lock holds already is locked at once. With a filter, only the entities that it accepts count.
    void AddDependency(IEntityLock* lock, LockFilterFunc filter = {});
    // Locks that this world does not have are passed over.
    void AddDependencies(const std::vector<IEntityLock*>& locks);
    void RemoveDependency(IEntityLock* lock);
    // Forgets all locks and dependencies without raising events.
    void Dispose();

    bool IsLocked(const GameEntity& entity) const { return locked.Contains(&entity); }
    std::vector<IEntityLock*> GetLocks(const GameEntity& entity) const;

    std::string AnalyticsName() const override { return "locksGroup"; }
    Entities GetLockedEntities() const override;

private:
    struct Locked {
        GameEntity* entity = nullptr;
        std::vector<IEntityLock*> locks;
        Subscription removal;
    };

    void Lock(GameEntity& entity, IEntityLock& lock);
    void Unlock(GameEntity& entity, IEntityLock& lock);

    OrderedMap<IEntityLock*, Subscriptions> dependencies;
    OrderedMap<const GameEntity*, Locked> locked;
};

// One entity as an observer sees it, for a component to keep.
class EntityLockObserver {
public:
    EntityLockObserver() = default;  // never locked
    EntityLockObserver(const GameEntity& entity, const EntitiesLockObserver& observer)
        : entity(&entity), observer(&observer) {}

    bool IsLocked() const { return observer && observer->IsLocked(*entity); }

private:
    const GameEntity* entity = nullptr;
    const EntitiesLockObserver* observer = nullptr;
};

// Locks every entity that one of its filters accepts, also those that are created later. This is how a tutorial lets
// the player drag nothing but the one flower.
class SmartEntityLocker final : public IEntityLock {
public:
    SmartEntityLocker(std::string analyticsName, GameContentLayer& layer);

    // Each source has one filter.
    void SetFilter(const EntityFilter& filter, Owner source);
    void ClearFilter(Owner source);
    void ClearAll();

    std::string AnalyticsName() const override { return analyticsName; }
    Entities GetLockedEntities() const override;

private:
    void CheckAll();
    void Check(GameEntity& entity);

    std::string analyticsName;
    GameContentLayer& layer;
    OrderedMap<Owner, EntityFilter> filters;
    OrderedSet<GameEntity*> locked;
    Subscriptions whileFiltering;
};

}  // namespace Game
