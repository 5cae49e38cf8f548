#pragma once

#include "engine/data/Types.h"
#include "game/data/TextHash.h"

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

// A timer as a configuration writes it, with its name in place of the hash.
struct EntityTimerJson {
    EntityTimer Parsed() const {
        return {.nameHash = TextHash(name), .interval = interval, .sleepInterval = sleepInterval};
    }

    std::string name;
    std::int64_t interval = 0, sleepInterval = 0;  // ms

    FIELDS(EntityTimerJson, name, interval, sleepInterval)
};

}  // namespace Game
