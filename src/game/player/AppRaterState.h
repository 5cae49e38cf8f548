#pragma once

#include "engine/data/Types.h"

namespace App {

// How the player has answered the request to rate the game.
struct AppRaterState {
    bool ratedInStore = false;
    int skipCount = 0;
    UnixMoment nextShowTimestamp;
    bool shown = false;

    FIELDS(AppRaterState, ratedInStore, skipCount, nextShowTimestamp, shown)
};

}  // namespace App
