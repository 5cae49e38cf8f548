#pragma once

#include "game/core/GameEntity.h"

// How the player merges things that are alike with the least work.
namespace Game {

// Of these things, so many that are the least work to bring together: in sight, two of them side by side, all near.
Entities FindEasiestGroup(const Entities& things, int count);
// Whether all can be seen and touched, and a drag finds two that lie side by side. On a full board two that lie apart
// would only change places.
bool IsAtHand(const Entities& group);
bool LieTwoSideBySide(const Entities& things);

// What a finger does next: which one it takes, and how far it carries that in the world.
struct MergeMove {
    GameEntity* thing = nullptr;
    Vector2 way{};
};
// Brings the loneliest to its nearest like. As soon as three touch, they merge. So for five at once it lays four around
// a free cell, where no three of them touch, and the last one between them.
MergeMove NextMoveToMerge(const Entities& things, bool fiveAtOnce);

}  // namespace Game
