#pragma once

#include <span>
#include <vector>

#include "engine/core/Math.h"

namespace Game {

// A rectangle of cells; `max` is beyond it.
struct CellRect {
    // The smallest one that holds these cells.
    static CellRect Around(std::span<const Vector3Int> cells);

    Vector2Int Size() const { return max - min; }
    bool Contains(int x, int y) const { return x >= min.x && x < max.x && y >= min.y && y < max.y; }
    bool operator==(const CellRect&) const = default;

    Vector2Int min{}, max{};
};

// A set of cells that answers at once.
class CellsMap {
public:
    void SetCells(std::span<const Vector3Int> cells);
    bool HasCell(int x, int y) const { return area.Contains(x, y) && has[KeyOf(x, y)]; }
    const CellRect& Area() const { return area; }

private:
    int KeyOf(int x, int y) const { return x - area.min.x + area.Size().x * (y - area.min.y); }

    CellRect area;
    std::vector<bool> has;
};

}  // namespace Game
