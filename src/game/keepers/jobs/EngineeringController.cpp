/*
 * Adds up the work of several keepers in the site itself and swaps the site for its result once
 * the sum is reached. Each Job routine raises the `jobDone` of the shared Constructable frame by
 * frame. ConstructableController's update then finds the full site, announces the result, removes
 * the site and creates what it becomes. The announcement has to precede the removal, which ends
 * the tasks that must still note the result.
 */
#include "game/keepers/jobs/EngineeringController.h"

#include "analytics/game/AEvent.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/components/PlacementComponents.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {

WORLD_CONTROLLER(ConstructableController)
WORLD_CONTROLLER(EngineeringController)

void ConstructableController::UpdateProperties(Constructable& item, const EntityDescription& description) {
    item.jobAmount = description.constructableJob;
    // Without a formula the site can be worked on to the end but stays as it is, since
    // OnWorldUpdate passes over it.
    item.resultFormula = description.constructableTo ? &*description.constructableTo : nullptr;
    item.maxWorkers = description.constructableMaxEngineers;
}

// One that is pushed off a full board in its last moment is finished when it comes back.
void ConstructableController::OnWorldUpdate() {
    ForEachInverse([this](const Constructable& site) {
        if (!site.IsFullyConstructed() || !site.resultFormula) return;
        if (!manager->storehouseController->IsEntityBusy(*site.entity)) Complete(site);
    });
}

void ConstructableController::Complete(const Constructable& site) {
    GameEntity& entity = *site.entity;
    // Read before Remove, because the new entities go where the site was.
    const Cell cell = entity.layerInteraction->SnapTarget();
    const EntityTypeList result = site.resultFormula->GenerateResult();
    ConstructionCompleteEvent.Raise(entity, result);
    entity.Remove();
    Entities built = layer->Create(result, cell);
    std::erase(built, nullptr);
    manager->Get<CellConflictSolver>()->SolveNewEntities(built);
}

// Finish serves for success and abort alike, because the removal of a completed site ends its
// tasks as aborted.
EngineeringController::EngineeringController()
    : BaseTargetJobController(
          {App::AEvent::engineeringStart, App::AEvent::engineeringFinish, App::AEvent::engineeringFinish}) {}

void EngineeringController::Prepare() {
    BaseTargetJobController::Prepare();
    workerLockDependencies.AddDependency(manager->staminaController);
    untilDisposed += manager->Get<ConstructableController>()->ConstructionCompleteEvent.Subscribe(
        [this](GameEntity& site, const EntityTypeList& result) {
            for (EngineeringTask* task : GetTasks(site)) task->result = result;
        });
}

void EngineeringController::UpdateProperties(Engineer& item, const EntityDescription& description) {
    // At least 1, or Job's loop would never end for a description that gives 0.
    item.constructSpeed = std::max(description.engineerConstructSpeed, 1);
    item.targetFilter = description.engineerTargetFilter;
}

GameSystem<Constructable>& EngineeringController::Targets() const { return *manager->Get<ConstructableController>(); }

// A keeper without a filter builds anything.
bool EngineeringController::IsAvailableTarget(const Constructable& target, const GameEntity& worker) const {
    const std::optional<EntityFilter>& filter = GetItem(worker)->targetFilter;
    return BaseTargetJobController::IsAvailableTarget(target, worker) && !target.IsFullyConstructed() &&
           (!filter || filter->CheckEntity(*target.entity));
}

Routine EngineeringController::Job(EngineeringTask* task) {
    Engineer& engineer = *GetItem(*task->worker);
    Constructable& site = *task->target->Get<Constructable>();
    engineer.engineering = true;
    // Speeds add up: with a `jobAmount` of 60, keepers of speed 1 and 2 together add 3 per second
    // and are done after 20 seconds. HasComponent admits only amounts above 0, so the division is
    // defined.
    while (!site.IsFullyConstructed()) {
        site.jobDone += App::GameTime::DeltaTime() * static_cast<float>(engineer.constructSpeed);
        task->progress = site.jobDone / static_cast<float>(site.jobAmount);
        co_await GameYield::Next();
    }
}

void EngineeringController::OnJobEnd(EngineeringTask& task) {
    Engineer& engineer = *task.worker->Get<Engineer>();
    // Job sets the flag when the work starts, so a keeper that is stopped on its way pays nothing,
    // even if others have finished the site.
    if (std::exchange(engineer.engineering, false) && task.target->Get<Constructable>()->IsFullyConstructed())
        manager->staminaController->DecreaseStamina(*task.worker, engineer.staminaConsumption);
}

}  // namespace Game
