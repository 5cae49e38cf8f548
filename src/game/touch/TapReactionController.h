#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Tells an entity, by a message, what the player's finger has done to it.
class TapReactionController : public BaseGameController {
public:
    bool WasReaction() const { return wasReaction; }  // to the latest message

    void Activate() override;

    Event<> AfterReactionEvent;  // the finger has left the screen

private:
    bool wasReaction = false;
};

}  // namespace Game
