#include "game/data/Cell.h"

#include <tuple>

namespace Game {

void SortByDistance(Cells& cells, Vector3 from) {
    std::ranges::sort(cells, {}, [from](Cell cell) {
        const float x = static_cast<float>(cell.x) - from.x, y = static_cast<float>(cell.y) - from.y;
        return std::tuple(x * x + y * y, cell.y, cell.x);
    });
}

}  // namespace Game
