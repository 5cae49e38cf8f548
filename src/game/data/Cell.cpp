#include "game/data/Cell.h"

#include <tuple>

namespace Game {

bool IsNearer(Cell cell, Cell other, Vector3 from) {
    const auto rank = [from](Cell of) {
        const float x = static_cast<float>(of.x) - from.x, y = static_cast<float>(of.y) - from.y;
        return std::tuple(x * x + y * y, of.y, of.x);
    };
    return rank(cell) < rank(other);
}

void SortByDistance(Cells& cells, Vector3 from) {
    std::ranges::sort(cells, [from](Cell cell, Cell other) { return IsNearer(cell, other, from); });
}

}  // namespace Game
