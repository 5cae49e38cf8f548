#pragma once

#include "game/data/EntityFilter.h"

namespace Game {

// The gesture that an arrow asks for.
ENUM(GameArrowType, tap, merge3, double_tap, merge, build, merge5, harvest, drag_keeper, heal_coin)

// Which entities are to get arrows. Saved scenarios hold these.
struct ArrowTask {
    GameArrowType type = GameArrowType::tap;
    EntityFilter filter;
    bool includeLocked = false;  // also those on dry ground or under mist
    float delay = 0;             // seconds of game time
    int maxEntities = 0;         // 0: no limit
    float duration = 0;          // seconds of game time until they go by themselves; 0: until they are hidden

    FIELDS(ArrowTask, type, filter, includeLocked, delay, maxEntities, duration)
};

}  // namespace Game
