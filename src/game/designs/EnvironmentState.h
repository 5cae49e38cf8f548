#pragma once

#include "engine/data/MathFields.h"
#include "engine/data/UnknownMembers.h"

namespace Game {

// The scenery of a world: pictures around the play, which nothing touches.
struct EnvironmentState {
    struct ViewState {
        std::string id;  // of the part's asset
        int layer = 0;   // the id of its sorting layer
        int order = 0;
        Vector3 position{};  // in the world
        UnknownMembers unknown;

        FIELDS(ViewState, id, layer, order, position, unknown)
    };
    std::vector<ViewState> parts;
    UnknownMembers unknown;

    FIELDS(EnvironmentState, parts, unknown)
};

}  // namespace Game
