#pragma once

#include "engine/data/Types.h"

namespace Game {

ENUM(EntityZoneShape, square, diamond)

// The cells around an entity that it works on.
struct EntityZoneInfo {
    int size = 0;  // how far it reaches
    EntityZoneShape shape = EntityZoneShape::square;
};

}  // namespace Game
