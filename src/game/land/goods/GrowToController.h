#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Lets plants grow: each counts down its time and then turns into what its formula rolls. One that is dragged, merged,
// packed away or locked on the board does not grow meanwhile.
class GrowToController : public GameSystem<Growing>, public IEntityMessageHandler {
public:
    // Takes so many seconds off the growth. False for an entity that does not grow.
    bool ApplyRain(GameEntity& entity, float amount);

    GameControllerId Id() const override { return GameControllerId::Grow; }
    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void OnFastForward(float seconds) override;
    void OnWorldUpdate() override;

    Event<GameEntity&> ClickedEvent;
    Event<GameEntity&, float> RainedOnEvent;  // with its progress before the rain
    Event<const Entities&> GrownEvent;        // what has taken the place of a plant

private:
    bool HasComponent(const EntityDescription& description) const override { return description.growTo.has_value(); }
    void UpdateProperties(Growing& growing, const EntityDescription& description) override;
    void SetInitialState(Growing& growing, const EntityDescription& description) override;

    void HandleItem(Growing& growing, float seconds);
    void Reincarnate(const Growing& growing);

    EntitiesLockObserver itemsLock;
};

}  // namespace Game
