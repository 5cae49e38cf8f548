#pragma once

#include <optional>

#include "engine/core/OwnerMap.h"
#include "engine/data/OrderedMap.h"
#include "game/data/Cell.h"
#include "game/data/FieldArea.h"

namespace Game {

class GameFieldContentController;

// Cells to choose places from, the best first. One list serves a whole batch: what it has given out it remembers, so
// that no two places overlap although no entity stands there yet.
struct CandidateCells {
    Cells cells;
    Cells given;
};

// Where there is room on the ground. An empty cell is one that is unlocked and holds no entity; the last few of them
// are a reserve that spawning leaves alone, so that the player can still move things.
class EmptyCellsController {
public:
    explicit EmptyCellsController(const GameFieldContentController& field) : field(field) {}

    int EmptyCellCount() const { return static_cast<int>(emptyCells.size()); }
    int EmptyCellsLeft(bool keepMinimum) const { return Left(EmptyCellCount(), keepMinimum); }
    // How often a cell has become empty. While this stays the same, what found no place finds none.
    int CellsEmptied() const { return cellsEmptied; }
    bool HasEmptyCells() const { return EmptyCellsLeft(true) > 0; }
    // A cell that was once unlocked counts for good, but none on which a landmark or a gate stands.
    int UnlockedCellsLeft(bool keepMinimum) const { return Left(unlockedCount, keepMinimum); }
    // Counts the cells that the terrain locks and no mist covers.
    int DryCellsLeft() const { return dryCount; }
    int ThirstyCellsLeft() const { return thirstyCount; }  // of them, those that dew can heal
    Cells DryCells() const;

    Cells GetEmptyCells() const { return emptyCells; }
    // In the order of GameFieldContentController::SortForLanding.
    CandidateCells GetSortedEmptyCells(Cell from) const;
    CandidateCells GetSortedEmptyAndNotBusyCells(Cell from) const;
    std::optional<Cell> TryGetRandomEmptyCell() const;

    // The first of them that is a root for an area of this size. The reserve of empty cells may be used.
    std::optional<Cell> FindPlaceFor(FieldArea area, Cell around) const;
    // The first candidate that is a root for an area of this size, unless the reserve would be needed.
    std::optional<Cell> FindPlaceInEmptyCells(FieldArea area, CandidateCells& candidates) const;
    // Keeps only the candidates that are such a root; false if none is, or the reserve would be needed.
    bool FindEmptyCellsForArea(FieldArea area, CandidateCells& candidates) const;
    bool EmptyCellHasEmptyAreaAround(const FieldArea& area) const;
    // Reserves the area in the candidates if it is free, and returns whether it was.
    bool FitIn(const FieldArea& area, CandidateCells& candidates) const;

    // A carrier on its way reserves a cell. It stays empty, and only GetSortedEmptyAndNotBusyCells leaves it out.
    void SetBusyCell(Owner responsible, Cell cell);
    void SetFreeCell(Owner responsible, Cell cell);
    void SetFreeCells(Owner responsible);
    Cells GetBusyCells() const;

    int minEmptyCellCount = 0;  // the reserve

protected:
    void ForgetCells();
    // Reads the cell's state from the field again.
    void UpdateCell(Cell cell);

private:
    struct Status {
        int emptyAt = -1;  // its place in emptyCells
        bool everUnlocked = false;
        bool dry = false;
        bool thirsty = false;
    };

    int Left(int count, bool keepMinimum) const { return std::max(count - (keepMinimum ? minEmptyCellCount : 0), 0); }
    void SetEmpty(Cell cell, Status& status, bool empty);

    const GameFieldContentController& field;
    OrderedMap<Cell, Status> statuses;
    Cells emptyCells;
    int cellsEmptied = 0;
    int unlockedCount = 0;
    int dryCount = 0, thirstyCount = 0;
    std::vector<std::pair<Owner, Cell>> reservations;
};

}  // namespace Game
