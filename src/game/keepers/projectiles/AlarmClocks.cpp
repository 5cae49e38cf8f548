/*
 * A tapped alarm clock sends out a projectile that wakes a sleeping keeper or restores its
 * stamina. AlarmClockController turns the click into a spawn and uses up the clock only if that
 * succeeds. AlarmProjectileController supplies the choice of the target, the flight and the effect
 * on arrival.
 */
#include "game/keepers/projectiles/AlarmClocks.h"

#include "engine/data/StableSort.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/TechEntities.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/merge/MergeController.h"

namespace Game {

WORLD_CONTROLLER(AlarmProjectileController)
WORLD_CONTROLLER(AlarmClockController)

static const AlarmClockAnimationConfig& Tuning() { return AnimationsConfig::Current().alarmClockAnimationConfig; }

void AlarmProjectileController::Prepare() { targetLocks.AddDependency(&manager->mergeController->ProcessLock()); }

bool AlarmProjectileController::HasComponent(const EntityDescription& description) const {
    return description.entityType == TechEntities::AlarmProjectile;
}

GameEntity* AlarmProjectileController::FindTarget(const EntityDescription&, Vector3 origin, const GameEntity*) const {
    // Keepers that other projectiles are flying to are left out, so two clocks tapped in a row
    // wake two different keepers.
    std::vector<std::string> taken;
    ForEach([&taken](const AlarmProjectile& other) { taken.push_back(other.targetId); });
    std::vector<RestPlace*> homes = manager->restController->GetItems();
    StableSortBy(homes, [origin](RestPlace* home) { return glm::distance(home->entity->Position(), origin); });
    // Distance comes before power: the strongest sleeper of the nearest home that has a free one
    // is chosen, even if a stronger one sleeps further away.
    for (const RestPlace* home : homes)
        if (const RestPlaceResident* sleeper = RestController::FindMostPowerfulSleepingResident(*home, taken))
            return layer->GetEntity(sleeper->guestId);
    return nullptr;
}

bool AlarmProjectileController::IsSuitableFor(const GameEntity& keeper, const EntityDescription&) const {
    const HasStamina* stamina = keeper.Get<HasStamina>();
    return stamina && stamina->NeedsToRest();
}

float AlarmProjectileController::DelayBeforeShow() const { return Tuning().delayBeforeCreateProjectile; }

bool AlarmProjectileController::Move(GameEntity& projectile, const GameEntity& keeper, float deltaTime) const {
    constexpr float arrivalDistance = 0.1f;
    // Looked up on each call, so the flight follows a keeper that changes its place. One that has
    // a home is sought there.
    const RestPlace* home = manager->restController->FindHomeOf(keeper.id);
    const Vector3 aim = (home ? *home->entity : keeper).Position();
    // Measured before this frame's step, so a projectile that gets within reach now reports its
    // arrival on the next call.
    const bool arrived = glm::distance(aim, projectile.Position()) < arrivalDistance;
    FlyTowards(projectile, aim, Tuning().projectileSpeed * deltaTime);
    return arrived;
}

void AlarmProjectileController::Execute(GameEntity& keeper, const AlarmProjectile&) {
    // The keeper may have left its rest place during the flight. It is then not woken, but gets
    // its stamina back directly.
    if (manager->restController->IsInRestPlace(keeper))
        manager->restController->TryForceWakeUp(keeper.id, "alarm_clock");
    else manager->staminaController->RestoreStamina(keeper.id);
}

bool AlarmClockController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::click || !HasItem(entity) || fieldController->IsEntityLocked(entity)) return false;
    const auto ring = [&] { return layer->Create(TechEntities::AlarmProjectile, entity.GetCell()); };
    // Without a target the clock stays on the board and the click counts as unhandled.
    if (!manager->Get<AlarmProjectileController>()->TrySpawnBy(entity, TechEntities::AlarmProjectile, ring))
        return false;
    // Raised before the removal, so that listeners still get a clock that is on the board.
    TapEvent.Raise(entity);
    entity.RemoveWithAnimation();
    return true;
}

}  // namespace Game
