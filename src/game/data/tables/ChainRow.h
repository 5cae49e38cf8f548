#pragma once

#include "game/data/GameEntityChain.h"

namespace Game {

// A row of the chain table.
struct ChainRow {
    // A sound that is not known leaves the chain's default.
    GameEntityChain ToChain() const;

    std::string id;
    std::string group;
    int titleEntityIndex = 0;
    bool isDragon = false;
    std::string mergeSound;
    std::string mergeSoundType;

    FIELDS(ChainRow, id, group, titleEntityIndex, isDragon, mergeSound, mergeSoundType)
};

}  // namespace Game
