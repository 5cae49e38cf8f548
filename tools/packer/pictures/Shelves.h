#pragma once

#include <numeric>
#include <vector>

#include "engine/core/Math.h"

namespace Pack {

// Rectangles laid out in rows on a sheet of a given width, the highest first.
struct Shelves {
    Shelves(const std::vector<Vector2Int>& sizes, int width) : corners(sizes.size()), size(width, 0) {
        std::vector<int> order(sizes.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::sort(order, {}, [&](int i) { return std::pair(-sizes[i].y, i); });
        Vector2Int next{width, 0};
        for (const int i : order) {
            if (next.x + sizes[i].x > width) next = {0, size.y};
            corners[i] = next;
            next.x += sizes[i].x;
            size.y = std::max(size.y, next.y + sizes[i].y);
        }
    }

    std::vector<Vector2Int> corners;  // in the order of the sizes
    Vector2Int size;
};

}  // namespace Pack
