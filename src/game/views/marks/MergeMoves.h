#pragma once

#include <functional>

#include "game/core/GameEntity.h"

namespace Game {

// What a finger does next to merge things that are alike: which one it takes, and how far it carries that in the world.
struct MergeMove {
    GameEntity* thing = nullptr;
    Vector2 way{};
};

using CanBeTaken = std::function<bool(const GameEntity&)>;

// Brings the loneliest to its nearest like. As soon as three touch, they merge.
MergeMove NextMoveToMerge(const Entities& things, const CanBeTaken& canBeTaken);
// Lays four around a free cell, where no three of them touch, and the last one between them.
MergeMove NextMoveToMergeFive(const Entities& things, const CanBeTaken& canBeTaken);

}  // namespace Game
