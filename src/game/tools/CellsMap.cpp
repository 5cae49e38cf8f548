#include "game/tools/CellsMap.h"

namespace Game {

CellRect CellRect::Around(std::span<const Vector3Int> cells) {
    if (cells.empty()) return {};
    CellRect area{cells.front(), cells.front()};
    for (const Vector2Int cell : cells) area = {glm::min(area.min, cell), glm::max(area.max, cell + 1)};
    return area;
}

void CellsMap::SetCells(std::span<const Vector3Int> cells) {
    area = CellRect::Around(cells);
    has.assign(area.Size().x * area.Size().y, false);
    for (const Vector3Int cell : cells) has[KeyOf(cell.x, cell.y)] = true;
}

}  // namespace Game
