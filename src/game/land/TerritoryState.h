#pragma once

#include "engine/data/Types.h"

namespace Game {

// How far a territory is on its way from the mist to its revival.
ENUM(TerritoryState, Locked, Dirty, Clean, Revived)

}  // namespace Game
