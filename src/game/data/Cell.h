#pragma once

#include <vector>

#include "engine/core/Math.h"

namespace Game {

// A square of the board; z is 0 on the ground. A grid position is the same in floats, with the altitude as its z.
using Cell = Vector3Int;
using Cells = std::vector<Cell>;

// The ground cell under a grid position.
inline Cell CellAt(Vector3 position) { return {RoundToInt(position.x), RoundToInt(position.y), 0}; }

// How long the way is, to be compared with others. Cells that are equally far go by y, then by x.
inline std::int64_t DistanceKey(Cell cell, Cell from) {
    const std::int64_t x = cell.x - from.x, y = cell.y - from.y;
    return ((x * x + y * y) << 32) + (y << 16) + x;
}

}  // namespace Game
