#include "game/touch/UserInteractionController.h"

#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/storage/ManufactureController.h"
#include "game/touch/Collider2D.h"
#include "game/touch/DragController.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"

namespace Game {
namespace {

IJobTarget* FreeTarget(const IJobWithTargetController& job, const GameEntity& entity, const GameEntity& worker) {
    IJobTarget* target = &entity == &worker ? nullptr : job.GetAvailableTarget(entity, worker);
    return target && target->HasJobPlace() ? target : nullptr;
}

}  // namespace

WORLD_CONTROLLER(UserInteractionController)

void UserInteractionController::Prepare() {
    workerDependencies.AddDependencies(manager->LocksAgainst(EntityUse::Command));
    for (BaseGameController* controller : manager->Controllers()) {
        if (dynamic_cast<IJobController*>(controller)) allJobControllers.push_back(controller);
        if (auto* job = dynamic_cast<IJobWithTargetController*>(controller)) jobsWithTarget.push_back(job);
        if (auto* job = dynamic_cast<IJobWithPointController*>(controller)) jobsWithPoint.push_back(job);
    }
    untilDisposed += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { workersMap.Remove(&entity); });
}

void UserInteractionController::Activate() {
    BaseGameController::Activate();
    DragController& drag = *manager->dragController;
    SelectionController& selection = *manager->selectionController;
    whileActive += manager->Get<PickController>()->OnDoubleClickEntity.Subscribe(
        [this](GameEntity& entity, bool) { OnDoubleTap(entity); });
    whileActive += drag.DragStartEvent.Subscribe([this, &drag](GameEntity& entity) { AbortJob(entity, drag); });
    whileActive += drag.DragCompleteEvent.Subscribe([this](GameEntity& entity) { OnDrop(entity); });
    whileActive += selection.OnPointSelected.Subscribe([this](Vector3 point) { OnPointSelected(point); });
    whileActive +=
        selection.OnItemSelected.Subscribe([this, &selection](Selectable& item) { AbortJob(*item.entity, selection); });
    whileActive += workerDependencies.OnLocked.Subscribe(
        [this](GameEntity& entity, IEntityLock& lock) { AbortJob(entity, lock); });
    for (BaseGameController* job : allJobControllers)
        whileActive += job->OnUnlocked.Subscribe([this](GameEntity& worker, IEntityLock&) { OnJobEnd(worker); });
}

// ---- Targets ----

GameEntity* UserInteractionController::FindJobControllerForEntity(const GameEntity& worker) const {
    for (const IJobWithTargetController* job : jobsWithTarget)
        if (const IJobTarget* target = job->IsSuitableWorker(worker) ? FindTarget(*job, worker) : nullptr)
            return target->entity;
    return nullptr;
}

// Pictures count before the cell under the worker: the one under its feet, or else one that its body covers.
IJobTarget* UserInteractionController::FindTarget(const IJobWithTargetController& job, const GameEntity& worker) const {
    const Vector2 feet = worker.WorldPosition(), middle = worker.view ? worker.view->GetBounds().Center() : feet;
    for (const float height : {0.f, 0.25f, 0.5f, 0.75f, 1.f})
        if (IJobTarget* target = FindTargetAt(Lerp(feet, middle, height), job, worker)) return target;
    return FindTargetInCell(worker.GetCell(), job, worker);
}

// The topmost there.
IJobTarget* UserInteractionController::FindTargetAt(Vector2 place, const IJobWithTargetController& job,
                                                    const GameEntity& worker) {
    IJobTarget* top = nullptr;
    for (const Collider2D* collider : Collider2D::OverlapPoint(place)) {
        const GameEntity* entity = collider->Object().GetInParents<GameEntity>();
        IJobTarget* target = entity && entity->view ? FreeTarget(job, *entity, worker) : nullptr;
        if (target && (!top || entity->view->SortingOrder() > top->entity->view->SortingOrder())) top = target;
    }
    return top;
}

IJobTarget* UserInteractionController::FindTargetInCell(Cell cell, const IJobWithTargetController& job,
                                                        const GameEntity& worker) const {
    for (const GameEntity* entity : fieldController->In(cell))
        if (IJobTarget* target = FreeTarget(job, *entity, worker)) return target;
    return nullptr;
}

// ---- Commands ----

void UserInteractionController::OnDoubleTap(GameEntity& entity) {
    const auto hasNoOrder = [this](const GameEntity& worker) { return !IsEntityBusy(worker); };
    for (IJobWithTargetController* job : jobsWithTarget)
        for (const GameEntity* worker : job->GetAvailableWorkers(hasNoOrder, true))
            if (IJobTarget* target = job->GetAvailableTarget(entity, *worker))
                return SendWorker(*job, *target, job->GetAvailableWorkers(hasNoOrder, false));

    // There is no keeper, or each follows an order already.
    for (IJobWithTargetController* job : jobsWithTarget)
        if (job->AwaitsWorkers(entity)) return job->ShowNoWorkers(entity);
}

// If the target is full, a keeper that works there on its own restarts the job at the faster, ordered speed.
void UserInteractionController::SendWorker(IJobWithTargetController& job, IJobTarget& target, const Entities& ready) {
    GameEntity& entity = *target.entity;
    const bool hasPlace = target.HasJobPlace();
    if (hasPlace && ready.empty()) return job.ShowNoWorkers(entity);
    const bool isEmpty = !hasPlace && target.WorkersCount() == 0;
    if (isEmpty && manager->Get<ManufactureController>()->HasProcess(entity)) StillInProductionEvent.Raise(entity);

    const auto worker =
        std::ranges::find_if(ready, [&](GameEntity* one) { return hasPlace || target.HasWorker(*one); });
    if (worker == ready.end()) return;
    StartJob(job, **worker, entity, JobTrigger::doubleTap);
    WorkerSentEvent.Raise(entity, hasPlace);
}

void UserInteractionController::OnPointSelected(Vector3 point) {
    GameEntity* worker = manager->selectionController->CurrentTarget();
    if (!worker || IsEntityBusy(*worker)) return;
    for (IJobWithPointController* job : jobsWithPoint) {
        if (!job->IsAvailableWorker(*worker)) continue;
        OnJobStart(*job, *worker);
        if (job->TryStartTask(*worker, point, JobTrigger::doubleTap)) return;
        LogError("Task starting error {}", worker->Object().name);
        return OnJobEnd(*worker);
    }
}

void UserInteractionController::OnDrop(GameEntity& worker) {
    if (workerDependencies.IsLocked(worker)) return;
    for (IJobWithTargetController* job : jobsWithTarget) {
        const IJobTarget* target = job->IsSuitableWorker(worker) ? FindTarget(*job, worker) : nullptr;
        if (!target) continue;
        if (job->IsAvailableWorker(worker)) StartJob(*job, worker, *target->entity, JobTrigger::drag);
        else TooTiredEvent.Raise(worker);
        return;
    }
}

// ---- Jobs ----

void UserInteractionController::CallAway(GameEntity& worker) {
    for (IJobWithTargetController* job : jobsWithTarget) job->AbortTask(worker, AnalyticsName());
    for (IJobWithPointController* job : jobsWithPoint) job->AbortTask(worker, AnalyticsName());
    MakeBusy(worker);  // ends what is no job, such as guiding
    MakeFree(worker);
}

void UserInteractionController::StartJob(IJobWithTargetController& job, GameEntity& worker, GameEntity& target,
                                         JobTrigger trigger) {
    OnJobStart(job, worker);
    if (!job.TryStartTask(worker, target, trigger)) OnJobEnd(worker);
}

void UserInteractionController::OnJobStart(IJobController& job, GameEntity& worker) {
    LogInfo("Start User task {}", worker.Object().name);
    MakeBusy(worker);
    workersMap[&worker] = &job;
    JobStartedEvent.Raise(worker);
}

void UserInteractionController::OnJobEnd(GameEntity& worker) {
    if (!workersMap.Contains(&worker)) return;
    LogInfo("Stop User task {}", worker.Object().name);
    workersMap.Remove(&worker);
    MakeFree(worker);
}

void UserInteractionController::AbortJob(GameEntity& worker, const IEntityLock& cause) {
    if (IJobController* const* job = workersMap.Find(&worker)) (*job)->AbortTask(worker, cause.AnalyticsName());
}

}  // namespace Game
