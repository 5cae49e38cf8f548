#pragma once

#include <functional>

#include "game/core/GameEntity.h"

// What the player's commands need of the controllers that put keepers to work. Each of these is also a world
// controller that is busy with a keeper for as long as its job lasts.
namespace Game {

class EntityFilter;
struct IJobTarget;

ENUM(JobTrigger, drag, doubleTap, freeBehaviour, scenario)

class IJobController {
public:
    // Whether the worker can do this kind of job at all, and whether it can do it now.
    virtual bool IsSuitableWorker(const GameEntity& worker) const = 0;
    virtual bool IsAvailableWorker(const GameEntity& worker) const = 0;
    // `workerLock` names the cause, for analytics.
    virtual void AbortTask(GameEntity& worker, const std::string& workerLock) = 0;

protected:
    ~IJobController() = default;
};

// A job that an idle keeper can take up by itself.
class ISimpleJobController : public IJobController {
public:
    // Starts a task on a target that the controller chooses among those that the filter accepts.
    virtual bool TryStartTask(GameEntity& worker, JobTrigger trigger, const EntityFilter* targetFilter) = 0;
    virtual bool HasTask(const GameEntity& worker) const = 0;

    bool clampToCameraBounds = false;  // it chooses only what is on the screen

protected:
    ~ISimpleJobController() = default;
};

// Harvesting and building.
class IJobWithTargetController : public ISimpleJobController {
public:
    using ISimpleJobController::TryStartTask;

    // The workers for this job, the best first. With `ignoreLockers` it includes those that are not ready.
    virtual Entities GetAvailableWorkers(const std::function<bool(const GameEntity&)>& additionalFilter,
                                         bool ignoreLockers) const = 0;
    // None if the worker cannot work on this entity; free places are not looked at.
    virtual IJobTarget* GetAvailableTarget(const GameEntity& entity, const GameEntity& worker) const = 0;
    virtual bool TryStartTask(GameEntity& worker, GameEntity& target, JobTrigger trigger) = 0;
    // Whether work waits there and nobody does it, whoever may come.
    virtual bool AwaitsWorkers(const GameEntity& entity) const = 0;
    // Tells the player why nobody comes.
    virtual void ShowNoWorkers(GameEntity& target) = 0;

protected:
    ~IJobWithTargetController() = default;
};

// Flying to a position of the grid.
class IJobWithPointController : public ISimpleJobController {
public:
    using ISimpleJobController::TryStartTask;

    virtual bool TryStartTask(GameEntity& worker, Vector3 point, JobTrigger trigger) = 0;

protected:
    ~IJobWithPointController() = default;
};

}  // namespace Game
