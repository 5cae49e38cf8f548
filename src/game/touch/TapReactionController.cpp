#include "game/touch/TapReactionController.h"

#include "game/core/messages/EntityMessageController.h"
#include "game/touch/PickController.h"

namespace Game {

WORLD_CONTROLLER(TapReactionController)

void TapReactionController::Activate() {
    BaseGameController::Activate();
    using enum EntityMessage;
    const auto send = [this](EntityMessage message, GameEntity& entity) {
        wasReaction = manager->messages->SendMessage(message, entity);
    };
    PickController& input = *manager->Get<PickController>();
    whileActive += input.EntityTapEvent.Subscribe([send](GameEntity& entity) { send(tap, entity); });
    whileActive += input.EntityClickEvent.Subscribe(
        [send](GameEntity& entity, bool isLong) { send(isLong ? longTap : click, entity); });
    whileActive += input.OnDoubleClickEntity.Subscribe([send](GameEntity& entity, bool) { send(doubleTap, entity); });
    whileActive += input.ReleaseEvent.Subscribe([this] { AfterReactionEvent.Raise(); });
}

}  // namespace Game
