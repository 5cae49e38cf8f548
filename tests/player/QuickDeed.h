#pragma once

#include "engine/core/Event.h"
#include "game/core/GameEntity.h"

// What a finger means that does not wait until the game is ready for it. It logs an error if the game lets that go by.
class QuickDeed {
public:
    static constexpr double seconds = 1.0 / 3;  // from one deed to the next

    // Presses the button that this belongs to, if any.
    explicit QuickDeed(const SceneObject& target);
    // Taps the thing, or takes it up.
    explicit QuickDeed(const Game::GameEntity& thing);
    ~QuickDeed();
    QuickDeed(const QuickDeed&) = delete;

private:
    std::string meant;
    std::function<bool()> isPossible;  // still
    bool isAnswered = false;
    Subscriptions answers;
};
