#pragma once

#include "game/core/BaseGameController.h"
#include "game/core/board/Rearrangement.h"

namespace Game {

struct SolveCellConflictSettings {
    bool topDown = false;     // the oldest of a cell stays, and the newest gets the nearest place
    bool keepLast = true;     // one stays, also where none holds its place
    Entities keep;            // these stay in any case
    bool keepExtras = false;  // those without a place stay, instead of going into an orb
};

// Parts entities that share a cell. One stays, by default the one that came last; the others go where Rearrangement
// finds a place for them, or into an orb when there is none.
class CellConflictSolver : public BaseGameController {
public:
    void Solve(const Cells& area, const SolveCellConflictSettings& settings = {});
    void Solve(const FieldArea& area, const SolveCellConflictSettings& settings = {});
    void Solve(Cell cell, const SolveCellConflictSettings& settings = {}) { Solve(Cells{cell}, settings); }
    // Solves the conflicts in the cells that the entities have just taken. A single one moves on if it would part
    // others from their like, drive them into an orb or send something larger out of sight, and takes its like along.
    void SolveNewEntity(GameEntity& entity, const SolveCellConflictSettings& settings = {});
    void SolveNewEntities(const Entities& entities);
    // Call it after loading: a world that was saved in the middle of a merge or a move has two entities on one cell.
    void SolveAll();

private:
    struct Plan {
        Rearrangement moves;
        Entities extraEntities;
        bool partsSome = false;  // someone does not find a place beside its like, or none at all
    };

    Plan MakePlan(const Cells& area, const SolveCellConflictSettings& settings) const;
    void PlanCell(Cell cell, const SolveCellConflictSettings& settings, Plan& plan) const;
    void Play(const Cells& area, Plan plan);
    Routine PlaySolve(Cell cell, Plan plan);
};

}  // namespace Game
