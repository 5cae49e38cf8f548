#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityMessage.h"

namespace Game {

// Holds the entities that have a price on them until it is paid. In levels nothing is charged: they open by themselves.
class EntityPayLockController : public GameSystem<PayLock>, public IEntityMessageHandler {
public:
    // Opens the lock after the player has paid.
    void Unlock(GameEntity& entity);
    // A click on an open lock sends the message "unlock" to its entity, as paying does.
    bool OnMessage(const Message& message, GameEntity& entity) override;

    Event<PayLock&> LockStateChangeEvent;
    Event<PayLock&> PayLockDialogEvent;  // a closed one was tapped: the player is to be told its price

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(PayLock& lock, const EntityDescription& description) override;
    void OnItemAdded(PayLock& lock) override;
    void Open(PayLock& lock);
};

}  // namespace Game
