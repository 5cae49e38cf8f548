#include "game/core/board/CellConflictSolver.h"

#include "framework/collections/ListExtender.h"
#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/EntitySource.h"
#include "game/data/EntityDescription.h"

namespace Game {

WORLD_CONTROLLER(CellConflictSolver)

void CellConflictSolver::Solve(const Cells& area, const SolveCellConflictSettings& settings) {
    Play(area, MakePlan(area, settings));
}

void CellConflictSolver::Solve(const FieldArea& area, const SolveCellConflictSettings& settings) {
    Solve(area.GetCells(), settings);
}

void CellConflictSolver::SolveNewEntity(GameEntity& entity, const SolveCellConflictSettings& settings) {
    const Cells area = LayerInteractionController::GetAreaInField(entity).GetCells();
    Plan plan = MakePlan(area, settings);
    const bool losesLargerOne = std::ranges::any_of(plan.moves.Moves(), [&](const Rearrangement::Move& move) {
        return LayerInteractionController::GetAreaInField(*move.entity).Size() > std::ssize(area) &&
               FarLanding::IsFar(area.front(), move.place);
    });
    if (plan.partsSome || losesLargerOne) {
        Plan retreat{Rearrangement(*manager)};
        if (retreat.moves.MoveWithItsLike(entity) || retreat.moves.MoveToFreePlace(entity))
            return Play(area, std::move(retreat));
    }
    Play(area, std::move(plan));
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

CellConflictSolver::Plan CellConflictSolver::MakePlan(const Cells& area,
                                                      const SolveCellConflictSettings& settings) const {
    Plan plan{Rearrangement(*manager)};
    for (const GameEntity* entity : settings.keep) plan.moves.Keep(*entity);
    for (const Cell cell : area) PlanCell(cell, settings, plan);
    return plan;
}

void CellConflictSolver::PlanCell(Cell cell, const SolveCellConflictSettings& settings, Plan& plan) const {
    Entities leaving = fieldController->GetEntities(cell);
    std::erase_if(leaving, [&](GameEntity* entity) {
        return plan.moves.Moves(*entity) || Orvalib::Contains(plan.extraEntities, entity);
    });
    if (leaving.empty()) return;

    auto stays = std::ranges::find_if(leaving, [this](auto* each) { return fieldController->HoldsItsPlace(*each); });
    if (stays == leaving.end() && settings.keepLast) stays = settings.topDown ? leaving.begin() : leaving.end() - 1;
    if (stays != leaving.end()) {
        plan.moves.Keep(**stays);
        leaving.erase(stays);
    }
    std::erase_if(leaving, [&](GameEntity* entity) { return Orvalib::Contains(settings.keep, entity); });
    if (settings.topDown) std::ranges::reverse(leaving);

    for (GameEntity* entity : leaving) {
        if (plan.moves.Moves(*entity) || plan.moves.MoveWithItsLike(*entity)) continue;
        plan.partsSome = true;
        if (!plan.moves.MoveToFreePlace(*entity) && !settings.keepExtras && !plan.moves.MoveToFreePlace(*entity, true))
            plan.extraEntities.push_back(entity);
    }
}

void CellConflictSolver::Play(const Cells& area, Plan plan) {
    if (!plan.moves.Moves().empty() || !plan.extraEntities.empty())
        StartRoutine(PlaySolve(area.front(), std::move(plan)));
}

Routine CellConflictSolver::PlaySolve(Cell cell, Plan plan) {
    EntityCreator{.position = cell}.SpawnOrb(PackOf(plan.extraEntities));

    std::vector<Ref<GameEntity>> moving;
    std::vector<EntityAnimationAwaiter> ways;
    for (const auto& [entity, place] : plan.moves.Moves()) {
        if (entity->destroyed) continue;
        entity->layerInteraction->SetSnapTarget(place);
        FarLanding::Notice(cell, {entity});
        ways.push_back(entity->layerInteraction->SnapToGrid());
        MakeBusy(*entity);
        moving.push_back(entity);
    }
    for (const EntityAnimationAwaiter& way : ways) co_await way.TaskStopped();
    for (const Ref<GameEntity>& entity : moving)
        if (entity) MakeFree(*entity);
}

}  // namespace Game
