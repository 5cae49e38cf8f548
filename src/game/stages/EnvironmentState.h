#pragma once

#include "engine/data/MathFields.h"

namespace Game {

// The scenery of a world: pictures around the play, which nothing touches.
struct EnvironmentState {
    struct ViewState {
        std::string id;  // of the part's asset
        int layer = 0;   // the id of its sorting layer
        int order = 0;
        Vector3 position{};  // in the world

        FIELDS(ViewState, id, layer, order, position)
    };
    std::vector<ViewState> parts;

    FIELDS(EnvironmentState, parts)
};

}  // namespace Game
