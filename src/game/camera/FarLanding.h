#pragma once

#include "game/core/GameEntity.h"

namespace Game {

// Things that go from where the player sees them to free land beyond the screen, and would be believed lost.
struct FarLanding {
    static inline Event<Cell /*from*/, GameEntity&> LandedFarEvent;

    static bool IsFar(Cell from, Cell to);
    // Raises it for each of them, once they know where they go. The result of a merge is the first of its things, and
    // is told last, because a pointer leads to the latest first.
    static void Notice(Cell from, const Entities& things);
};

}  // namespace Game
