#pragma once

#include "engine/data/MathFields.h"

namespace Game {

// Where the player looks, as it is saved with a world.
struct CameraState {
    Vector3 position{};
    float zoom = 8;
    float maxZoom = 0;

    FIELDS(CameraState, position, zoom, maxZoom)
};

}  // namespace Game
