#pragma once

#include <vector>

#include "engine/core/Math.h"

namespace Game {

// A square of the board; z is 0 on the ground. A grid position is the same in floats, with the altitude as its z.
using Cell = Vector3Int;
using Cells = std::vector<Cell>;

// The ground cell under a grid position.
inline Cell CellAt(Vector3 position) { return {RoundToInt(position.x), RoundToInt(position.y), 0}; }

// Nearest first. Cells that are equally far go by y, then by x, however the list was ordered.
void SortByDistance(Cells& cells, Vector3 from);

}  // namespace Game
