#pragma once

#include "game/core/GameSystem.h"
#include "game/keepers/jobs/JobTasks.h"

namespace Game {

enum class KeepersAre { Absent, Asleep, Busy };  // why none comes

// What harvesting and building share: a keeper flies to its own place at a target and works there. Which thing it takes
// next is chance, among all that are free, unless the player sends it. The controller is busy with the keeper until the
// task ends: by itself, by AbortTask, because the target gets locked, or because either of the two is removed. Locks on
// a keeper only keep it from starting.
template <class Task>
class BaseTargetJobController : public GameSystem<typename Task::Worker>, public IJobWithTargetController {
public:
    using Target = typename Task::Target;
    using Filter = std::function<bool(const GameEntity&)>;

    bool TryStartTask(GameEntity& worker, GameEntity& target, JobTrigger trigger) override;
    bool TryStartTask(GameEntity& worker, JobTrigger trigger, const EntityFilter* targetFilter) override;
    void AbortTask(GameEntity& worker, const std::string& workerLock) override;

    bool HasTask(const GameEntity& worker) const override { return workerTaskMap.Contains(&worker); }
    std::vector<Task*> GetTasks(const GameEntity& target) const;  // in the order of their starts

    bool IsSuitableWorker(const GameEntity& worker) const override { return this->HasItem(worker); }
    bool IsAvailableWorker(const GameEntity& worker) const override;
    GameEntity* FindWorker(const Filter& additionalFilter = {}) const;
    // In random order, but those that already have a task here come last.
    Entities GetAvailableWorkers(const Filter& additionalFilter, bool ignoreLockers) const override;
    IJobTarget* GetAvailableTarget(const GameEntity& entity, const GameEntity& worker) const override;
    bool AwaitsWorkers(const GameEntity& entity) const override;
    void ShowNoWorkers(GameEntity& target) override;

    void Prepare() override;
    // Running tasks end silently with the world.
    void Dispose() override;

    Event<Task&> TaskStartEvent;
    Event<Task&> WorkStartEvent;  // the keeper has arrived and begins
    Event<Task&> TaskEndEvent;
    Event<GameEntity&, KeepersAre> NoWorkersEvent;  // with the target

protected:
    struct AnalyticsNames {
        std::string_view start, success, abort;  // `start` may be empty
    };
    explicit BaseTargetJobController(AnalyticsNames analytics) : analytics(analytics) {}

    virtual GameSystem<Target>& Targets() const = 0;
    virtual bool IsAvailableTarget(const Target& target, const GameEntity& worker) const;
    virtual bool ValidateTask(const Target&, JobTrigger) const { return true; }
    // What the keeper does once it has arrived.
    virtual Routine Job(Task* task) = 0;
    // Called however the task ends, before the keeper leaves its target.
    virtual void OnJobEnd(Task& task) = 0;

    void OnItemRemoved(typename Task::Worker& worker) override { AbortTask(*worker.entity, "destroyed"); }

    EntitiesLockObserver targetLockDependencies, workerLockDependencies;

private:
    Target* FindRandomTarget(const GameEntity& worker, const EntityFilter* filter);
    void StartTask(GameEntity& worker, GameEntity& target, JobTrigger trigger);
    Routine Run(std::shared_ptr<Task> task);
    void StopTask(std::shared_ptr<Task> task);
    void StopTasksOn(const GameEntity& target, const std::string& targetLock);
    float GetMoveSpeed(const GameEntity& worker) const;
    void Report(std::string_view name, const Task& task) const;

    const AnalyticsNames analytics;
    // Shared with its routine, which may still be running when a handler stops the task.
    OrderedMap<const GameEntity*, std::shared_ptr<Task>> workerTaskMap;
    OrderedMap<const GameEntity*, std::vector<Task*>> targetTasksMap;
    std::vector<GameEntityComponent*> candidates;
};

extern template class BaseTargetJobController<HarvestTask>;
extern template class BaseTargetJobController<EngineeringTask>;

}  // namespace Game
