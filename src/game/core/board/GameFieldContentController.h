#pragma once

#include "game/core/board/ContentLayerController.h"
#include "game/core/board/EmptyCellsController.h"

namespace Game {

// Hears of ground entities of some types as they take cells and leave them.
struct EntityPositionObserver {
    OrderedSet<EntityType> observeTypes;
    Event<GameEntity&, const FieldArea&> OnEntityPositionChangeFrom;
    Event<GameEntity&, const FieldArea&> OnEntityPositionChangeTo;
};

// The ground of the board as a place to stand on: who stands where, which cells and entities dry ground and mist keep
// from the player, and where there is room. An entity stands where it is going, not where its view is on the way.
class GameFieldContentController : public ContentLayerController, public EmptyCellsController {
public:
    GameFieldContentController() : EmptyCellsController(static_cast<const GameFieldContentController&>(*this)) {}

    FIELDS(GameFieldContentController, minEmptyCellCount)

    bool HasCell(Cell cell) const;
    bool IsMisted(Cell cell) const;
    bool IsCellDry(Cell cell) const;     // locked by the terrain, for whatever reason
    bool IsCellForDew(Cell cell) const;  // neither scenery nor dead ground
    bool IsCellUnlocked(Cell cell) const { return !IsCellDry(cell) && !IsMisted(cell); }
    bool IsCellEmptyAndUnlocked(Cell cell) const { return IsCellEmpty(cell) && IsCellUnlocked(cell); }
    // True if no entity on the cell is locked.
    bool CellCanBeCleared(Cell cell) const;
    bool IsCellOpen(Cell cell) const { return IsCellUnlocked(cell) && CellCanBeCleared(cell); }
    // Whether nothing pushes it aside: it is immovable or asleep, or work would be lost if it went away.
    bool HoldsItsPlace(const GameEntity& entity) const;
    // Whether the entity may be put down there. It pushes others aside, but for those that hold their place.
    bool CanLand(const GameEntity& entity, Cell root) const;
    // Water and mist part the ground into lands. Cells from which a way over ground leads to each other have the same
    // number; it is 0 where no ground is open.
    int LandOf(Cell cell) const;
    // How far a free cell counts for what comes from there, which gets the nearest. Other land counts as beyond all
    // else, then what the player does not see. Nearby, a tree, a house or a rain cloud before it makes a cell count as
    // farther.
    std::function<Distance(Cell)> RankForLanding(Cell from) const;
    void SortForLanding(Cells& cells, Cell from) const;

    // True if mist or dry ground locks the entity.
    bool IsEntityLocked(const GameEntity& entity) const { return locks.IsLocked(entity); }
    // Counts the entities of the chain that are not locked.
    int GetEntitiesCount(EntityChainId chain) const;

    bool HasNoEmptyCells(bool keepReserved) const { return EmptyCellsLeft(keepReserved) < 1; }
    using EmptyCellsController::FindPlaceFor;
    using EmptyCellsController::FindPlaceInEmptyCells;
    std::optional<Cell> FindPlaceFor(EntityType type, Cell around) const;
    std::optional<Cell> FindPlaceInEmptyCells(EntityType type, CandidateCells& candidates) const;

    // These tell the player that the entity has no room for what it gives. The second is for those that try by
    // themselves again and again: one that the player sees tells it for all, and anew only after half a minute, and if
    // a cell has become empty since.
    void DispatchNoPlace(GameEntity& requiredBy);
    void DispatchNoPlaceWithDelay(GameEntity& requiredBy);

    void RegisterPositionObserver(EntityPositionObserver& observer) { positionObservers.push_back(&observer); }
    void UnRegisterPositionObserver(EntityPositionObserver& observer) { std::erase(positionObservers, &observer); }

    void Prepare() override;
    void OnFirstUpdate() override { OnTerrainReplaced(); }  // the terrain is loaded before the mist that covers it

    Event<GameEntity&> EntityUnlockedEvent;  // neither mist nor dry ground holds it any more
    Event<GameEntity&> NoPlaceEvent;

private:
    struct NoPlaceNotice {
        RealMoment moment;
        int cellsEmptied = 0;
    };

    bool Filter(const GameEntity& entity) const override;
    FieldArea GetAreaInLayer(const GameEntity& entity) const override;
    void OnAreaFreed(GameEntity& entity, const FieldArea& area) override;
    void OnAreaTaken(GameEntity& entity, const FieldArea& area) override;

    void NumberLand(Cell from, int number) const;

    void OnTerrainReplaced();
    void OnCellChanged(Cell cell);
    void ReportIfFull() const;

    EntitiesLockObserver locks;
    mutable OrderedMap<Cell, int> lands;  // empty until somebody asks
    std::vector<EntityPositionObserver*> positionObservers;
    std::optional<NoPlaceNotice> lastNoPlace;  // that the player has seen
};

}  // namespace Game
