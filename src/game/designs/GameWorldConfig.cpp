/*
 * Checks a designed world in two ways: Validate goes through the quests, and CheckPlaces holds
 * terrain, things and scenery against the limits for cells.
 */
#include "game/designs/GameWorldConfig.h"

#include "game/data/DataLimits.h"

namespace Game {

void GameWorldConfig::Validate() const {
    for (const GameQuestData& quest : mainQuest.quests) quest.Validate();
    for (const GameQuestChain& chain : quests)
        for (const GameQuestData& quest : chain.quests) quest.Validate();
}

void DataLimits::CheckPlaces(const GameWorldConfig& world) {
    const auto checkPoint = [](Vector3 point) {
        // Clamping to twice the limit makes the point fit an int and still leaves it too far: with
        // a limit of 100, 5000 becomes 200.
        constexpr float beyond = 2 * farthestCell;  // an int cannot hold every float
        CheckCell(CellAt(glm::clamp(point, -beyond, beyond)));
    };
    const GameWorldState& state = world.initialState;
    for (const CellTerrainModel& cell : state.terrain.models) CheckCell(cell.position);
    for (const auto [id, thing] : state.entities.layerInteraction.map) {
        const Cell cell = thing.SnapTarget();
        CheckCell(cell);
        // The longer side decides: a thing of 1 by 50 counts as 50.
        if (std::max(thing.size.x, thing.size.y) > longestSide)
            throw DataError(fmt::format("the thing on the cell {}:{} is too large", cell.x, cell.y));
    }
    for (const auto [id, thing] : state.entities.position.map) checkPoint(thing.Position());
    for (const EnvironmentState::ViewState& part : world.environment.parts) checkPoint(part.position);
}

}  // namespace Game
