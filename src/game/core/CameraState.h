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

// What the stage needs to fit the player's view to a screen of another shape.
struct ScreenFit {
    CameraState opening;                    // with which the stage would open on the present screen
    float wantedZoom = 0, allowedZoom = 0;  // what the last change of the screen asked for, and what the limits gave

    FIELDS(ScreenFit, opening, wantedZoom, allowedZoom)
};

}  // namespace Game
