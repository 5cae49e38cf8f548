#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/ProjectileComponents.h"

namespace Game {

// The life of a flying helper: it may wait hidden for a moment, finds a target, flies there, acts on it and vanishes.
// When its target is lost on the way, it looks for another. It is saved with its state and goes on from there.
template <class T>
class BaseProjectileController : public GameSystem<T> {
public:
    bool IsProjectile(EntityType type) const;
    // Calls `create` only when there is a target for such a projectile, and sends what it creates there.
    bool TrySpawnBy(GameEntity& spawner, EntityType type, const std::function<GameEntity*()>& create);
    void SetTarget(T& projectile, const GameEntity& target);

    void Activate() override;

    Event<GameEntity&> FailedToSpawnEvent;  // with the spawner, which found no target

protected:
    virtual GameEntity* FindTarget(const EntityDescription& kind, Vector3 origin, const GameEntity* spawner) const = 0;
    virtual bool IsSuitableFor(const GameEntity& target, const EntityDescription& kind) const = 0;
    virtual void Execute(GameEntity& target, const T& projectile) = 0;

    // Moves the projectile for one frame. Returns true on arrival.
    virtual bool Move(GameEntity& projectile, const GameEntity& target, float deltaTime) const = 0;
    virtual float DelayBeforeShow() const { return 0; }  // seconds of engine time
    // Called when the first search for a target fails. A projectile that stays searches again once a second.
    virtual void OnTargetNotFound(GameEntity& projectile) { projectile.RemoveWithAnimation(); }
    virtual Routine OnFlownToTargetRoutine(T* projectile);

    bool IsTargetAvailable(const GameEntity& target, const EntityDescription& kind) const;
    void ExecuteIfSuitable(const T& projectile);
    // Towards the point, but never beyond it.
    static void FlyTowards(GameEntity& projectile, Vector3 point, float distance);

    EntitiesLockObserver targetLocks;
    EntitiesLockObserver projectileLockObserver;  // a projectile stands still while one of these holds it

private:
    void OnItemAdded(T& projectile) override;
    void OnItemRemoved(T& projectile) override { this->StopRoutine(projectile.mainRoutine); }

    void SetLocked(GameEntity& entity, bool locked);
    Routine Live(T* projectile);
    Routine Search(T* projectile);
    bool TrySendToTarget(T& projectile);
    void Fly(T& projectile);
};

extern template class BaseProjectileController<Butterfly>;
extern template class BaseProjectileController<AlarmProjectile>;

}  // namespace Game
