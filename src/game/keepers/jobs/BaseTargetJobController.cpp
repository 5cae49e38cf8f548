#include "game/keepers/jobs/BaseTargetJobController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/data/StableSort.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameYield.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/GameTools.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/jobs/WorkersLayoutController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/touch/UserInteractionController.h"

namespace Game {

template <class Task>
void BaseTargetJobController<Task>::Prepare() {
    targetLockDependencies.AddDependencies(this->manager->LocksAgainst(EntityUse::Harvest));
    workerLockDependencies.AddDependencies(this->manager->LocksAgainst(EntityUse::Work));
    workerLockDependencies.AddDependency(this->ExternalDependencies());

    this->untilDisposed += targetLockDependencies.OnLocked.Subscribe(
        [this](GameEntity& target, IEntityLock& lock) { StopTasksOn(target, lock.AnalyticsName()); });
    this->untilDisposed +=
        Targets().ItemRemovedEvent.Subscribe([this](Target& target) { StopTasksOn(*target.entity, "destroyed"); });
}

template <class Task>
void BaseTargetJobController<Task>::Dispose() {
    GameSystem<typename Task::Worker>::Dispose();
    workerTaskMap.Clear();
    targetTasksMap.Clear();
}

// ---- Workers and targets ----

template <class Task>
bool BaseTargetJobController<Task>::IsAvailableWorker(const GameEntity& worker) const {
    return this->IsActive() && IsSuitableWorker(worker) && !workerLockDependencies.IsLocked(worker) &&
           this->manager->staminaController->HasSomeEnergy(worker);
}

template <class Task>
bool BaseTargetJobController<Task>::IsAvailableTarget(const Target& target, const GameEntity&) const {
    return this->IsActive() && !targetLockDependencies.IsLocked(*target.entity);
}

template <class Task>
GameEntity* BaseTargetJobController<Task>::FindWorker(const Filter& additionalFilter) const {
    const auto* found = this->Find([&](const GameEntityComponent& worker) {
        return IsAvailableWorker(*worker.entity) && (!additionalFilter || additionalFilter(*worker.entity));
    });
    return found ? found->entity : nullptr;
}

template <class Task>
Entities BaseTargetJobController<Task>::GetAvailableWorkers(const Filter& additionalFilter, bool ignoreLockers) const {
    Entities workers;
    for (const GameEntityComponent* item : this->items) {
        GameEntity& worker = *item->entity;
        if ((ignoreLockers || IsAvailableWorker(worker)) && (!additionalFilter || additionalFilter(worker)))
            workers.push_back(&worker);
    }
    workers = GameTools::SortRandomly(std::move(workers));
    StableSortBy(workers, [this](const GameEntity* worker) { return HasTask(*worker); });
    return workers;
}

template <class Task>
IJobTarget* BaseTargetJobController<Task>::GetAvailableTarget(const GameEntity& entity,
                                                              const GameEntity& worker) const {
    Target* target = Targets().GetItem(entity);
    return target && IsSuitableWorker(worker) && IsAvailableTarget(*target, worker) ? target : nullptr;
}

// Shuffles only as far as the first target that fits.
template <class Task>
auto BaseTargetJobController<Task>::FindRandomTarget(const GameEntity& worker, const EntityFilter* filter) -> Target* {
    candidates.clear();
    Targets().ForEach([this](Target& target) { candidates.push_back(&target); });
    for (int i = 0, count = static_cast<int>(candidates.size()); i < count; ++i) {
        std::swap(candidates[i], candidates[Orvalib::RandomUtility::Range(i, count)]);
        Target& target = static_cast<Target&>(*candidates[i]);
        if (target.HasJobPlace() && IsAvailableTarget(target, worker) &&
            (!filter || filter->CheckEntity(*target.entity)) &&
            (!clampToCameraBounds || !target.entity->view || target.entity->view->IsOnScreen()))
            return &target;
    }
    return nullptr;
}

template <class Task>
bool BaseTargetJobController<Task>::AwaitsWorkers(const GameEntity& entity) const {
    const Target* target = this->IsActive() ? Targets().GetItem(entity) : nullptr;
    return target && target->HasJobPlace() && target->WorkersCount() == 0 && !targetLockDependencies.IsLocked(entity);
}

template <class Task>
void BaseTargetJobController<Task>::ShowNoWorkers(GameEntity& target) {
    const bool anyAwake = this->manager->staminaController->template GetAwakenCount<typename Task::Worker>() > 0;
    NoWorkersEvent.Raise(target, this->NumItems() == 0 ? KeepersAre::Absent
                                 : anyAwake            ? KeepersAre::Busy
                                                       : KeepersAre::Asleep);
}

// ---- Tasks ----

template <class Task>
std::vector<Task*> BaseTargetJobController<Task>::GetTasks(const GameEntity& target) const {
    const std::vector<Task*>* tasks = targetTasksMap.Find(&target);
    return tasks ? *tasks : std::vector<Task*>();
}

template <class Task>
bool BaseTargetJobController<Task>::TryStartTask(GameEntity& worker, JobTrigger trigger,
                                                 const EntityFilter* targetFilter) {
    const Target* target = IsAvailableWorker(worker) ? FindRandomTarget(worker, targetFilter) : nullptr;
    return target && TryStartTask(worker, *target->entity, trigger);
}

template <class Task>
bool BaseTargetJobController<Task>::TryStartTask(GameEntity& worker, GameEntity& target, JobTrigger trigger) {
    if (!IsAvailableWorker(worker) || !GetAvailableTarget(target, worker)) return false;
    if (!ValidateTask(*Targets().GetItem(target), trigger)) return false;
    if (HasTask(worker)) {
        AbortTask(worker, "error");
        LogError("Double task! {}", worker.Object().name);
    }
    StartTask(worker, target, trigger);
    return true;
}

template <class Task>
void BaseTargetJobController<Task>::StartTask(GameEntity& worker, GameEntity& target, JobTrigger trigger) {
    const auto task = std::make_shared<Task>();
    task->worker = &worker;
    task->target = &target;
    task->trigger = trigger;
    task->startTimestamp = Orvalib::TimeTools::Now();
    workerTaskMap[&worker] = task;
    targetTasksMap[&target].push_back(task.get());
    this->MakeBusy(worker);

    TaskStartEvent.Raise(*task);
    if (task->stopped) return;
    task->routine = this->StartRoutine(Run(task));
    if (!analytics.start.empty()) Report(analytics.start, *task);
}

template <class Task>
Routine BaseTargetJobController<Task>::Run(std::shared_ptr<Task> task) {
    GameEntity& worker = *task->worker;
    Target& target = *Targets().GetItem(*task->target);
    target.AddWorker(worker);
    WorkersLayoutController& layout = *this->manager->template Get<WorkersLayoutController>();
    const Vector3 place = layout.ReservePlace(worker, *target.entity, target.maxWorkers).AbsolutePosition();
    co_await EntityYield::Move(&worker, place, GetMoveSpeed(worker), true);

    if (worker.view) worker.view->LookAt(target.entity->Position() + target.entity->layerInteraction->PivotOffset());
    WorkStartEvent.Raise(*task);
    if (!task->stopped) co_await Job(&*task);
    task->success = true;
    StopTask(task);
}

template <class Task>
float BaseTargetJobController<Task>::GetMoveSpeed(const GameEntity& worker) const {
    const bool ordered = this->manager->template Get<UserInteractionController>()->IsEntityBusy(worker);
    return this->manager->template Get<WingsController>()->GetBaseSpeed(worker) *
           (ordered ? UserInteractionController::speedMultiplier : 1);
}

template <class Task>
void BaseTargetJobController<Task>::AbortTask(GameEntity& worker, const std::string& workerLock) {
    const std::shared_ptr<Task>* task = workerTaskMap.Find(&worker);
    if (!task) return;
    (*task)->workerLock = workerLock;
    StopTask(*task);
}

template <class Task>
void BaseTargetJobController<Task>::StopTasksOn(const GameEntity& target, const std::string& targetLock) {
    while (const std::vector<Task*>* tasks = targetTasksMap.Find(&target)) {
        tasks->back()->targetLock = targetLock;
        StopTask(workerTaskMap[tasks->back()->worker]);
    }
}

template <class Task>
void BaseTargetJobController<Task>::StopTask(std::shared_ptr<Task> task) {
    if (std::exchange(task->stopped, true)) return;
    GameEntity& worker = *task->worker;
    task->aborted = !task->success;
    workerTaskMap.Remove(&worker);
    std::vector<Task*>& onTarget = targetTasksMap[task->target];
    std::erase(onTarget, task.get());
    if (onTarget.empty()) targetTasksMap.Remove(task->target);

    OnJobEnd(*task);
    this->manager->template Get<WorkersLayoutController>()->ReleasePlace(worker);
    task->target->template Get<Target>()->RemoveWorker(worker);
    Report(task->success ? analytics.success : analytics.abort, *task);

    this->StopRoutine(task->routine);
    this->MakeFree(worker);
    TaskEndEvent.Raise(*task);
}

template <class Task>
void BaseTargetJobController<Task>::Report(std::string_view name, const Task& task) const {
    App::PVAnalyticsEvent event(name);
    task.FillEvent(event);
    event.Send();
}

template class BaseTargetJobController<HarvestTask>;
template class BaseTargetJobController<EngineeringTask>;

}  // namespace Game
