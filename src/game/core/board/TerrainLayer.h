#pragma once

#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"
#include "framework/utils/ReactionEvent.h"
#include "game/core/board/CellTerrainModel.h"

namespace Game {

// The ground of a world, and its healing. A cell on which heal was just spent is unlocking: it stays locked until its
// bar has filled. A cell without a record is no ground and is locked for good.
class TerrainLayer : public Orvalib::BaseComponent {
public:
    void SetState(const TerrainState& state);
    TerrainState GetState() const;

    bool HasCell(Cell cell) const { return cells.Contains(cell); }
    const CellTerrainModel* GetCell(Cell cell) const { return cells.Find(cell); }
    const OrderedMap<Cell, CellTerrainModel>& GetAllCells() const { return cells; }
    // All cells in a square spiral: the start, then ring after ring, each against the clock from its lower right.
    Cells CellsEnumerator(Cell start) const;
    // The first `limit` cells of that spiral that the predicate accepts.
    Cells CellsEnumerator(Cell start, int limit, const std::function<bool(const CellTerrainModel&)>& wanted) const;
    int CellsCount() const { return cells.Count(); }
    int HealedCellsCount() const;
    // The rectangle around the origin and the middles of the loaded cells.
    const Rect& Bounds() const { return bounds; }

    bool IsUnlocking(Cell cell) const { return unlocking.Contains(cell); }
    bool IsUnlocking() const { return !unlocking.IsEmpty(); }  // any cell
    bool IsLocked(Cell cell) const;
    bool IsSuperDry(Cell cell) const;
    // Whether what stands on the cell looks dry. Nothing does on decorative ground, or where there is no ground.
    bool VisuallyLockContent(Cell cell) const { return IsUsableGround(cell) && IsLocked(cell); }
    // Ordinary ground that is healing does not look dead.
    bool VisuallySuperDryContent(Cell cell) const { return IsUsableGround(cell) && GetCell(cell)->superDry; }

    // Heals the cell, and returns the amount that it did not need.
    int SpendHeal(Cell cell, int amount);
    // Heals and unlocks at once, also super-dry ground.
    void ForceHeal(Cell cell);
    void ForceHeal(const Cells& area);

    Cells wanted;  // the ground of what the player tapped last of all that sleeps: dew flies there first

    // For the editor. They leave the bounds and the count of dry cells alone.
    void UpdateCell(const CellTerrainModel& model);
    void ClearCell(Cell cell);

    Event<> UpdateAllEvent;  // the whole terrain was replaced
    Event<Cell> CellUnlockedEvent;
    Event<> AllHealedEvent;
    Event<Cell> UpdateCellTileEvent;  // its tile must be drawn anew
    Event<Cell> ClearCellTileEvent;

    // For the view that shows heal bars. Without that view, a cell unlocks in the frame after its last heal.
    Event<const CellTerrainModel&, int> HealSpentEvent;  // with what had been spent before
    // Its heal is that of all the ground which wakes with it. The flag says whether dew is called there.
    Event<const CellTerrainModel&, bool> ShowBarEvent;
    Orvalib::FIFOReactionEvent<Cell> IsBarFillingEvent;  // the cell stays locked while anybody answers yes

private:
    bool IsUsableGround(Cell cell) const;
    void ReportHealing(const CellTerrainModel& model, int spent) const;
    void StopUnlocking(Cell cell);
    Routine AwaitBar(Cell cell);
    Routine UnlockAfterLoad(Cell cell);
    void Unlock(Cell cell);
    Routine RedrawNextFrame(Cell cell);

    OrderedMap<Cell, CellTerrainModel> cells;
    OrderedMap<Cell, RoutineRef> unlocking;
    Rect bounds;
    int dryCells = 0;
    std::int64_t spareHeal = 0;  // this and the next are kept for a later design
    std::vector<CellTerrainModel> formerGround;
};

}  // namespace Game
