#pragma once

#include "game/core/GameWorldState.h"

// Brings a saved world into a design that may have changed since; it does not merge things on the board. What the
// player has explored stays as it was saved; all that lies on dry land or under closed mist follows the design.
//
// Heal that was spent on cells that are gone, or need less now, heals others. If a later design has such cells again,
// they are explored as before. Things that have lost their ground move to free explored cells, and are homeless if
// there is none.
namespace Game::StageMergeTool {

struct Merged {
    GameWorldState state;
    bool losesLand = false;  // the design lacks cells that the player has healed
};

Merged Merge(const GameWorldState& saved, const GameWorldState& design);

// For a world that goes on as it was saved: adds what stands under closed mist, for saves leave that to the design.
void AddHidden(GameWorldState& saved, const GameWorldState& design);

}  // namespace Game::StageMergeTool
