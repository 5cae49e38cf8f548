#pragma once

#include <vector>

#include "engine/core/Math.h"

namespace Game {

// The cells that a thing covers: a rectangle that grows from its root towards smaller x and y.
//
//     for (const Vector3Int cell : area) ...      // column by column from the root; allocates nothing
struct FieldArea {
    Vector3Int root{};
    int width = 0;
    int height = 0;

    int Size() const { return width * height; }
    bool Contains(Vector3Int cell) const {
        return cell.x <= root.x && cell.x > root.x - width && cell.y <= root.y && cell.y > root.y - height;
    }
    std::vector<Vector3Int> GetCells() const;
    bool operator==(const FieldArea&) const = default;

    struct Iterator {
        const FieldArea* area;
        int place;

        Vector3Int operator*() const { return area->root - Vector3Int(place / area->height, place % area->height, 0); }
        Iterator& operator++() { return ++place, *this; }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, width > 0 && height > 0 ? Size() : 0}; }
};

inline std::vector<Vector3Int> FieldArea::GetCells() const {
    std::vector<Vector3Int> cells;
    for (const Vector3Int cell : *this) cells.push_back(cell);
    return cells;
}

}  // namespace Game
