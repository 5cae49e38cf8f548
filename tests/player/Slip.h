#pragma once

#include "engine/core/Event.h"
#include "game/core/GameEntity.h"

// While it lives, the player's fingers mean nothing. It logs an error when the game takes them for an order, and
// spends, sells, uses up, merges or moves something.
class Slip {
public:
    // The thing under the fingers, if any, was meant by the touch before, so it may go on giving what it holds.
    explicit Slip(std::string_view touches, const Game::GameEntity* meant = nullptr);

private:
    Subscription listening;
};
