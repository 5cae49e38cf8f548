#pragma once

#include "game/data/EntityTimer.h"
#include "game/data/TextHash.h"

namespace Game {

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
