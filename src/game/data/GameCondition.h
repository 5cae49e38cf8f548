#pragma once

#include "engine/data/Types.h"

namespace Game {

// Something that the player is to do so many times. GameConditionTracker counts it.
struct GameCondition {
    std::string action;  // one of the names in GameEvent.h
    std::string filter;  // entities, cells or a name, depending on the action
    int count = 1;       // 0 counts without end

    FIELDS(GameCondition, action, filter, count)
};

}  // namespace Game
