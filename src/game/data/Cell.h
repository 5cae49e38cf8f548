#pragma once

#include <vector>

#include "engine/core/Math.h"

namespace Game {

// A square of the board; z is 0 on the ground. A grid position is the same in floats, with the altitude as its z.
using Cell = Vector3Int;
using Cells = std::vector<Cell>;

// The ground cell under a grid position.
inline Cell CellAt(Vector3 position) { return {RoundToInt(position.x), RoundToInt(position.y), 0}; }

// Tells which of some cells is the nearest. Those that are equally far go by y, then by x.
struct Distance {
    int squared = 0, y = 0, x = 0;
    auto operator<=>(const Distance&) const = default;
};

inline Distance DistanceTo(Cell cell, Cell from) {
    const Cell way = cell - from;
    return {way.x * way.x + way.y * way.y, cell.y, cell.x};
}

}  // namespace Game
