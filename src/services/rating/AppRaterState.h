#pragma once

#include "engine/data/Types.h"

namespace App {

// How the player has answered the request to rate the game.
struct AppRaterState {
    bool ratedInStore = false;
    int skipCount = 0;
    std::int64_t nextShowTimestamp = 0;  // Unix ms
    bool shown = false;

    FIELDS(AppRaterState, ratedInStore, skipCount, nextShowTimestamp, shown)
};

}  // namespace App
