#include "game/data/DataLimits.h"

#include "engine/data/Types.h"
#include "game/core/GameWorldState.h"

void Game::DataLimits::CheckCell(Cell cell) {
    if (glm::clamp(cell, -farthestCell, farthestCell) != cell)
        throw DataError(fmt::format("the cell {}:{} is too far away", cell.x, cell.y));
}

void Game::DataLimits::CheckPlaces(const GameWorldState& world) {
    for (const CellTerrainModel& cell : world.terrain.models) CheckCell(cell.position);
    for (const auto [id, thing] : world.entities.layerInteraction.map) CheckCell(thing.SnapTarget());
    for (const auto [id, thing] : world.entities.position.map) {
        constexpr float beyond = 2 * farthestCell;  // an int cannot hold every float
        CheckCell(CellAt(glm::clamp(thing.Position(), -beyond, beyond)));
    }
}
