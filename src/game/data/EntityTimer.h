#pragma once

#include "engine/data/Types.h"

namespace Game {

// A clock of an entity that sends it messages, with a phase of sleep between them if it has a `sleepInterval`.
struct EntityTimer {
    int nameHash = 0;
    std::int64_t interval = 0;       // ms
    std::int64_t sleepInterval = 0;  // ms
    UnixMoment nextTimestamp;        // unset until it is started
    bool isActive = false;

    FIELDS(EntityTimer, nameHash, interval, sleepInterval, nextTimestamp, isActive)
};

}  // namespace Game
