#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

struct CellTerrainModel;

// Holds what stands on dry ground, and lets it go when the last of its cells has healed.
class TerrainController : public BaseGameController {
public:
    bool IsLocked(Cell cell) const;
    // Makes the entity's lock agree with the ground under it, and tells its look.
    void UpdateEntity(GameEntity& entity, bool animate);
    // Answers a click on dry ground: how much heal it still needs, or that heal is of no use.
    void ShowHealProgressBar(Cell cell);
    // The same for what sleeps there. Dew flies to it first from now on.
    void ShowWhatWakes(const GameEntity& entity);
    // The cell with the heal of all the ground under what stands there: a large thing sleeps until each cell is healed.
    CellTerrainModel WithAllUnderThing(CellTerrainModel ground) const;

    void Prepare() override;
    void Activate() override;

    enum class Look { Awake, Waking, Asleep, Dead };
    Event<GameEntity&, Look> LookEvent;
    Event<Cell> LockedCellClickedEvent;  // one on which nothing stands
    Event<Cell> SuperDryClickedEvent;
};

}  // namespace Game
