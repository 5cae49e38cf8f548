#pragma once

#include "engine/data/Types.h"

namespace Game {

// What can be said to an entity, by the names that the entity table uses.
ENUM(EntityMessage, tap, longTap, click, bought, unlock, doubleTap, unlockMist, timer, timerSleep)

// An entity that hears `source` says `transmit`: to itself, or to all in one of its zones.
struct EntityMessageTransmitRule {
    EntityMessage source{};
    EntityMessage transmit{};
    bool hasZone = false;
    int zoneHash = 0;
};

}  // namespace Game
