/*
 * Runs every projectile as a small state machine inside one routine: wait hidden, search, fly,
 * act. TrySpawnBy looks for a target before it lets anything be created, and OnItemAdded then
 * starts Live, which reads the state at the start of each round, so other methods steer a
 * projectile just by writing its state. The target is kept as an id and looked up again at each
 * use, so one that has gone is noticed. Subclasses supply the choice of a target, the movement and
 * the effect.
 */
#include "game/keepers/projectiles/BaseProjectileController.h"

#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"

namespace Game {

using enum ProjectileState;

template <class T>
bool BaseProjectileController<T>::IsProjectile(EntityType type) const {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description && this->HasComponent(*description);
}

template <class T>
bool BaseProjectileController<T>::TrySpawnBy(GameEntity& spawner, EntityType type,
                                             const std::function<GameEntity*()>& create) {
    // Once this has passed, the description is known to exist, so the lookup below is dereferenced
    // without a test.
    if (!IsProjectile(type)) {
        LogError("{} is trying to spawn inappropriate projectile {}", spawner.Type(), type);
        return false;
    }
    const EntityDescription& kind = *EntityFactory::Current().GetEntityDescription(type);
    // The search starts from the spawner, since there is no projectile yet.
    const GameEntity* target = FindTarget(kind, spawner.Position(), &spawner);
    if (!target) {
        FailedToSpawnEvent.Raise(spawner);
        return false;
    }
    const GameEntity* created = create();
    T* projectile = created ? this->GetItem(*created) : nullptr;
    // FailedToSpawnEvent stands for a missing target alone. When `create` gives null or something
    // without a T, the caller just gets false.
    if (!projectile) return false;
    // Kept so that later searches in TrySendToTarget can still name the spawner.
    projectile->spawnerId = spawner.id;
    SetTarget(*projectile, *target);
    return true;
}

template <class T>
void BaseProjectileController<T>::SetTarget(T& projectile, const GameEntity& target) {
    projectile.targetId = target.id;
    // A hidden or locked projectile just remembers the target. After the delay, Live sees that
    // targetId is set and goes straight to FlyingToTarget.
    if (projectile.state == SearchingForTarget) projectile.state = FlyingToTarget;
}

template <class T>
void BaseProjectileController<T>::Activate() {
    GameSystem<T>::Activate();
    this->whileActive +=
        projectileLockObserver.OnLocked.Subscribe([this](GameEntity& entity, auto&) { SetLocked(entity, true); });
    this->whileActive +=
        projectileLockObserver.OnUnlocked.Subscribe([this](GameEntity& entity, auto&) { SetLocked(entity, false); });
    // Locks taken before the subscriptions have raised no event here, so every existing projectile
    // is brought into line by hand.
    this->ForEach([this](T& each) { SetLocked(*each.entity, projectileLockObserver.IsLocked(*each.entity)); });
}

template <class T>
void BaseProjectileController<T>::OnItemAdded(T& projectile) {
    // None marks a new projectile. One that was saved keeps its state, and may still be in its
    // delay, which is why the hiding below tests the state by itself.
    if (projectile.state == None)
        projectile.state = DelayBeforeShow() > 0 ? ProjectileState::DelayBeforeShow : SearchingForTarget;
    if (projectile.state == ProjectileState::DelayBeforeShow && projectile.entity->view)
        projectile.entity->view->SetVisible(false);
    projectile.mainRoutine = this->StartRoutine(Live(&projectile));
}

// The state that a lock has interrupted begins anew.
template <class T>
void BaseProjectileController<T>::SetLocked(GameEntity& entity, bool locked) {
    T* projectile = this->GetItem(entity);
    // Nothing happens when the state agrees already. Otherwise a second lock would store Locked as
    // the state to return to, and the projectile would stay stuck.
    if (!projectile || locked == (projectile->state == Locked)) return;
    if (locked) projectile->stateBeforeLock = projectile->state;
    projectile->state = locked ? Locked : projectile->stateBeforeLock;
    this->StopRoutine(projectile->mainRoutine);
    if (!locked) projectile->mainRoutine = this->StartRoutine(Live(projectile));
}

// Runs the states of one projectile, until its removal or a lock stops the routine.
template <class T>
Routine BaseProjectileController<T>::Live(T* projectile) {
    while (true) {
        // Fly does not suspend, so without this wait the loop would spin within one frame. It also
        // gives TrySpawnBy time to set the target of a projectile that has just been added.
        co_await GameYield::Next();
        switch (projectile->state) {
        case ProjectileState::DelayBeforeShow:
            co_await Seconds(DelayBeforeShow());
            if (projectile->entity->view) projectile->entity->view->SetVisible(true);
            projectile->state = projectile->targetId.empty() ? SearchingForTarget : FlyingToTarget;
            break;
        case SearchingForTarget: co_await Search(projectile); break;
        case FlyingToTarget: Fly(*projectile); break;
        case FlownToTarget: co_await OnFlownToTargetRoutine(projectile); break;
        case None:
        // A projectile loaded as Locked ends its routine here. SetLocked starts a new one on
        // unlocking.
        case Locked: co_return;
        }
    }
}

template <class T>
Routine BaseProjectileController<T>::Search(T* projectile) {
    if (TrySendToTarget(*projectile)) co_return;
    // Called once per search. It may remove the projectile, so the loop below tests `destroyed`
    // before each new try.
    OnTargetNotFound(*projectile->entity);
    while (!projectile->entity->destroyed && !TrySendToTarget(*projectile)) co_await Seconds(1);
}

template <class T>
bool BaseProjectileController<T>::TrySendToTarget(T& projectile) {
    const GameEntity& entity = *projectile.entity;
    // A target that is set already is taken without asking whether it is available. Fly tests that
    // in the next round and drops it if need be.
    const GameEntity* target = this->layer->GetEntity(projectile.targetId);
    if (!target)
        target = FindTarget(entity.description, entity.Position(), this->layer->GetEntity(projectile.spawnerId));
    if (target) SetTarget(projectile, *target);
    return target;
}

template <class T>
void BaseProjectileController<T>::Fly(T& projectile) {
    const GameEntity* target = this->layer->GetEntity(projectile.targetId);
    if (!target || !IsTargetAvailable(*target, projectile.entity->description)) {
        // Without this, TrySendToTarget would find the old id and return to the same unavailable
        // target.
        projectile.targetId.clear();
        projectile.state = SearchingForTarget;
    } else if (Move(*projectile.entity, *target, App::GameTime::DeltaTime())) {
        projectile.state = FlownToTarget;
    }
}

template <class T>
void BaseProjectileController<T>::FlyTowards(GameEntity& projectile, Vector3 point, float distance) {
    const Vector3 way = point - projectile.Position();
    // With 0.3 left to go and a step of 0.5, the distance passed on is 0.3.
    EntityYield::Translate(projectile, way, std::min(distance, glm::length(way)), true);
}

template <class T>
Routine BaseProjectileController<T>::OnFlownToTargetRoutine(T* projectile) {
    ExecuteIfSuitable(*projectile);
    projectile->entity->RemoveWithAnimation();
    co_return;
}

template <class T>
bool BaseProjectileController<T>::IsTargetAvailable(const GameEntity& target, const EntityDescription& kind) const {
    return !target.destroyed && IsSuitableFor(target, kind) && !targetLocks.IsLocked(target);
}

template <class T>
void BaseProjectileController<T>::ExecuteIfSuitable(const T& projectile) {
    GameEntity* target = this->layer->GetEntity(projectile.targetId);
    // Unlike IsTargetAvailable, this does not ask the locks: a target locked during the arrival
    // still gets the effect if it suits.
    if (target && IsSuitableFor(*target, projectile.entity->description)) Execute(*target, projectile);
}

// The template bodies are in this source file, so another projectile type needs its own
// instantiation here, or its users will not link.
template class BaseProjectileController<Butterfly>;
template class BaseProjectileController<AlarmProjectile>;

}  // namespace Game
