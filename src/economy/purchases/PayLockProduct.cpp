/*
 * Sells the opening of a locked board entity, asking the lock's controller whether it is still
 * closed and telling it to unlock.
 */
#include "economy/purchases/PayLockProduct.h"

#include "analytics/game/PVAnalyticsValueFilter.h"
#include "game/core/GameManager.h"
#include "game/land/EntityPayLockController.h"

using namespace Game;

namespace App {

// The type is copied so that preview and analytics can still name the entity after it is gone.
PayLockProduct::PayLockProduct(const PayLock& lock)
    : InGameProduct("PayLockProduct", lock.price), entity(lock.entity), type(lock.entity->Type()) {}

bool PayLockProduct::IsStillOffered() const {
    if (!entity || entity->destroyed) return false;
    const PayLock* lock = GameManager::current->Get<EntityPayLockController>()->GetItem(*entity);
    return lock && !lock->open;
}

void PayLockProduct::Apply() { GameManager::current->Get<EntityPayLockController>()->Unlock(*entity); }

Orvalib::OAEventParameters PayLockProduct::GetDescription() const { return {{"item", type}}; }

}  // namespace App
