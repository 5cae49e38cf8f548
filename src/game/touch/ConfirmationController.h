#pragma once

#include <functional>

#include "game/core/BaseGameController.h"

namespace Game {

// Asks before a tap uses up something precious, if that is for nothing or the player has chosen so in the settings: a
// button appears over the thing, and only a press on it within five seconds does the deed. It asks only in the garden.
class ConfirmationController : public BaseGameController {
public:
    using Confirm = std::function<void(GameEntity&)>;

    // True for things of epic rarity and above, and for those that the catalogue marks.
    static bool IsConfirmationRequired(const GameEntity& entity);

    // Calls `confirm` at once unless the player is to be asked. A question replaces the one before it. Seconds may pass
    // until the answer, so `confirm` checks again whether the thing can be used.
    void RequestConfirmation(GameEntity& entity, Confirm confirm, bool isForNothing = false);
    void OnConfirmWindowPressed();
    void HideConfirmWindow();

    Event<GameEntity&> AskedEvent;
    Event<> confirmedEvent;
    Event<> rejectedEvent;  // the question is over, also after a yes

    void Prepare() override;

private:
    static constexpr std::int64_t cooldownBeforeHide = 5000;  // milliseconds, also while the game is paused

    Routine HideLater();

    Ref<GameEntity> asked;
    Confirm pending;
    RoutineRef hiding;
};

}  // namespace Game
