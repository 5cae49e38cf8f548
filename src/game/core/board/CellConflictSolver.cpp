#include "game/core/board/CellConflictSolver.h"

#include "framework/collections/ListExtender.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityDescription.h"
#include "game/data/TechEntities.h"

namespace Game {

WORLD_CONTROLLER(CellConflictSolver)

void CellConflictSolver::Solve(const Cells& area, const SolveCellConflictSettings& settings) {
    Plan plan;
    for (const Cell cell : area) PlanCell(cell, settings, plan);
    if (!plan.moves.IsEmpty() || !plan.extraEntities.empty()) StartRoutine(PlaySolve(area.front(), std::move(plan)));
}

void CellConflictSolver::Solve(const FieldArea& area, const SolveCellConflictSettings& settings) {
    Solve(area.GetCells(), settings);
}

void CellConflictSolver::SolveNewEntity(const GameEntity& entity, const SolveCellConflictSettings& settings) {
    Solve(LayerInteractionController::GetAreaInField(entity), settings);
}

void CellConflictSolver::SolveNewEntities(const Entities& entities) {
    Cells area;
    for (const GameEntity* entity : entities)
        for (const Cell cell : LayerInteractionController::GetAreaInField(*entity)) area.push_back(cell);
    Solve(area);
}

void CellConflictSolver::SolveAll() {
    Cells shared;
    for (const auto [cell, ground] : manager->terrainLayer->GetAllCells())
        if (fieldController->In(cell).size() > 1 && fieldController->IsCellOpen(cell)) shared.push_back(cell);
    Solve(shared);
}

void CellConflictSolver::PlanCell(Cell cell, const SolveCellConflictSettings& settings, Plan& plan) const {
    Entities leaving = fieldController->GetEntities(cell);
    std::erase_if(leaving, [&](GameEntity* entity) {
        return plan.moves.Contains(entity) || Orvalib::Contains(plan.extraEntities, entity);
    });
    if (leaving.empty()) return;

    const auto immovable =
        std::ranges::find_if(leaving, [](GameEntity* entity) { return entity->description.immovable; });
    if (immovable != leaving.end()) leaving.erase(immovable);
    else if (settings.keepLast) leaving.erase(settings.topDown ? leaving.begin() : leaving.end() - 1);
    std::erase_if(leaving, [&](GameEntity* entity) { return Orvalib::Contains(settings.keep, entity); });
    if (leaving.empty()) return;
    if (settings.topDown) std::ranges::reverse(leaving);

    CandidateCells candidates = fieldController->GetSortedEmptyCells(cell);
    candidates.given = std::move(plan.cellsForMoves);
    for (GameEntity* entity : leaving) {
        const FieldArea area = LayerInteractionController::GetArea(*entity);
        if (const auto place = fieldController->FindPlaceInEmptyCells(area, candidates)) plan.moves[entity] = *place;
        else if (!settings.keepExtras) plan.extraEntities.push_back(entity);
    }
    plan.cellsForMoves = std::move(candidates.given);
}

Routine CellConflictSolver::PlaySolve(Cell cell, Plan plan) {
    if (!plan.extraEntities.empty() && layer->packIntoOrb) {
        std::vector<LazyEntity> content;
        for (GameEntity* entity : plan.extraEntities) content.push_back(LazyEntity::Create(*entity));
        layer->packIntoOrb(OrbType::Standard, content, cell);
    }

    std::vector<Ref<GameEntity>> moving;
    std::vector<EntityAnimationAwaiter> ways;
    for (auto [entity, place] : plan.moves) {
        if (entity->destroyed) continue;
        entity->layerInteraction->SetSnapTarget(place);
        ways.push_back(entity->layerInteraction->SnapToGrid());
        MakeBusy(*entity);
        moving.push_back(entity);
    }
    // Wait a frame even if the moves are instant, so that the caller finishes before anything merges.
    co_await NextFrame();
    for (const EntityAnimationAwaiter& way : ways) co_await way.TaskStopped();

    for (const Ref<GameEntity>& entity : moving) {
        // A merge started earlier in this loop may have consumed this entity.
        if (!entity || entity->destroyed) continue;
        MakeFree(*entity);
        EntityMovedEvent.Raise(*entity);
    }
}

}  // namespace Game
