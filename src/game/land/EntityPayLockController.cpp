#include "game/land/EntityPayLockController.h"

#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"

namespace Game {

WORLD_CONTROLLER(EntityPayLockController)

bool EntityPayLockController::HasComponent(const EntityDescription& description) const {
    return description.unlockPrice.value > 0;
}

void EntityPayLockController::UpdateProperties(PayLock& lock, const EntityDescription& description) {
    lock.price = description.unlockPrice;
}

void EntityPayLockController::OnItemAdded(PayLock& lock) {
    if (lock.open) return;
    const GameLevelType stage = StageUtils::CurrentLevelType();
    // A world without a stage counts as a garden.
    if (HasFlag(GameLevelType::Garden | GameLevelType::Editor | GameLevelType::EventLocation, stage))
        MakeBusy(*lock.entity);
    else Open(lock);
}

void EntityPayLockController::Unlock(GameEntity& entity) {
    PayLock* lock = GetItem(entity);
    if (!lock) return LogError("Try to unlock non-locked entity");
    Open(*lock);
    manager->messages->SendMessage(EntityMessage::unlock, entity);
}

bool EntityPayLockController::OnMessage(const Message& message, GameEntity& entity) {
    PayLock* lock = message == EntityMessage::click ? GetItem(entity) : nullptr;
    if (!lock) return false;
    if (lock->open) manager->messages->SendMessage(EntityMessage::unlock, entity);
    else PayLockDialogEvent.Raise(*lock);
    return true;
}

void EntityPayLockController::Open(PayLock& lock) {
    lock.open = true;
    MakeFree(*lock.entity);
    LockStateChangeEvent.Raise(lock);
}

}  // namespace Game
