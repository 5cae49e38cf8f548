#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Dew and its like: a click uses it up and sets its heal free.
class HealItemController : public GameSystem<HealSource>, public IEntityMessageHandler {
public:
    bool IsAvailable(const HealSource& item) const { return manager->Allows(EntityUse::Absorb, *item.entity); }
    void ApplyMedicine(GameEntity& entity);

    bool OnMessage(const Message& message, GameEntity& entity) override;

    Event<HealSource&> NewItemEvent;
    Event<HealSource&> ItemTapEvent;  // it was used

private:
    bool HasComponent(const EntityDescription& description) const override { return description.healSource > 0; }
    void UpdateProperties(HealSource& item, const EntityDescription& description) override;
    void OnItemAdded(HealSource& item) override { NewItemEvent.Raise(item); }
};

}  // namespace Game
