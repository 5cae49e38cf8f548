#pragma once

#include <functional>

namespace Game {
struct GameLevelConfig;
}

namespace App {

// A module that may keep a level from starting: the energy is not enough, no place is free for its chest.
class ILevelStartBreaker {
public:
    // Calls back exactly once with whether the level may start: inside the call, or after the player has closed a
    // dialog.
    virtual void TryStartLevel(const Game::GameLevelConfig& level, std::function<void(bool mayStart)> callback) = 0;

protected:
    ~ILevelStartBreaker() = default;
};

}  // namespace App
