#include "game/touch/TapReactionController.h"

#include "game/core/messages/EntityMessageController.h"
#include "game/touch/PickController.h"

namespace Game {

WORLD_CONTROLLER(TapReactionController)

void TapReactionController::Activate() {
    BaseGameController::Activate();
    using enum EntityMessage;
    const auto send = [this](EntityMessage message, GameEntity& entity) {
        return wasReaction = manager->messages->SendMessage(message, entity);
    };
    PickController& input = *manager->Get<PickController>();
    whileActive += input.EntityTapEvent.Subscribe([send](GameEntity& entity) { send(tap, entity); });
    // A slow finger taps like a quick one where a long press has no meaning of its own.
    whileActive += input.EntityClickEvent.Subscribe([send](GameEntity& entity, bool isLong) {
        if (!isLong || !send(longTap, entity)) send(click, entity);
    });
    whileActive += input.OnDoubleClickEntity.Subscribe([send](GameEntity& entity, bool) { send(doubleTap, entity); });
    whileActive += input.ReleaseEvent.Subscribe([this] { AfterReactionEvent.Raise(); });
}

}  // namespace Game
