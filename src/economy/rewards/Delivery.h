#pragma once

#include "game/data/EntityType.h"

namespace App {

// In the garden the things arrive at once, in one orb in the middle of the screen, and are saved in this frame. A level
// would take the orb with it, so elsewhere they wait for the next visit to the garden. Returns whether they have
// arrived.
bool DeliverThings(const Game::EntityTypeList& things, Game::EntityType orbType);

}  // namespace App
