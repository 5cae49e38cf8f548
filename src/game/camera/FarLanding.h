#pragma once

#include "game/core/GameEntity.h"

namespace Game {

// Things that go from where the player sees them to free land beyond the screen, and would be believed lost.
struct FarLanding {
    static inline Event<Cell /*from*/, GameEntity&> LandedFarEvent;

    static bool IsFar(Cell from, Cell to);
    // Raises it for one of them, once they know where they go.
    static void Notice(Cell from, const Entities& things);
};

}  // namespace Game
