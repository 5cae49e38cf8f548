#pragma once

#include "game/core/BaseGameController.h"
#include "game/data/FieldArea.h"

namespace Game {

struct SolveCellConflictSettings {
    bool topDown = false;     // the oldest of a cell stays, and the newest gets the nearest place
    bool keepLast = true;     // one stays, also where none is immovable
    Entities keep;            // these stay in any case
    bool keepExtras = false;  // those without a place stay, instead of going into an orb
};

// Parts entities that share a cell. One stays, by default the one that came last; the others move to the nearest free
// places, or into an orb when there are none.
class CellConflictSolver : public BaseGameController {
public:
    void Solve(const Cells& area, const SolveCellConflictSettings& settings = {});
    void Solve(const FieldArea& area, const SolveCellConflictSettings& settings = {});
    void Solve(Cell cell, const SolveCellConflictSettings& settings = {}) { Solve(Cells{cell}, settings); }
    // Solves the conflicts in the cells that the entities have just taken.
    void SolveNewEntity(const GameEntity& entity, const SolveCellConflictSettings& settings = {});
    void SolveNewEntities(const Entities& entities);
    // Call it after loading: a world that was saved in the middle of a merge or a move has two entities on one cell.
    void SolveAll();

    // Raised when an entity that was pushed aside is free again. It may now stand beside others of its type.
    Event<GameEntity&> EntityMovedEvent;

private:
    struct Plan {
        OrderedMap<GameEntity*, Cell> moves;
        Cells cellsForMoves;
        Entities extraEntities;
    };

    void PlanCell(Cell cell, const SolveCellConflictSettings& settings, Plan& plan) const;
    Routine PlaySolve(Cell cell, Plan plan);
};

}  // namespace Game
