#include "game/data/DataLimits.h"

#include "engine/data/Types.h"

void Game::DataLimits::CheckCell(Cell cell) {
    if (glm::clamp(cell, -farthestCell, farthestCell) != cell)
        throw DataError(fmt::format("the cell {}:{} is too far away", cell.x, cell.y));
}
