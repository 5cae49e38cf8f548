#pragma once

#include "game/core/BaseGameController.h"
#include "game/keepers/IJobController.h"

namespace Game {

// Starts the jobs that the player asks for: by a double tap on the target, by dropping a keeper on it, or by a tap on
// the ground with a keeper selected. It is busy with such a keeper until the job ends or the player takes it up again.
class UserInteractionController : public BaseGameController {
public:
    static constexpr float speedMultiplier = 2;  // of a keeper that the player has sent

    // The thing on which the keeper would work if it were dropped now, or none. It is the job's target, no controller.
    GameEntity* FindJobControllerForEntity(const GameEntity& worker) const;
    // The first job target on that cell that has a free place for the worker.
    IJobTarget* FindTargetInCell(Cell cell, const IJobWithTargetController& job, const GameEntity& worker) const;

    // Ends what the worker is doing, as a command of the player would.
    void CallAway(GameEntity& worker);

    void Prepare() override;
    void Activate() override;

    Event<GameEntity&> JobStartedEvent;
    Event<GameEntity&, bool> WorkerSentEvent;   // by a double tap: the target, and whether it had a free place
    Event<GameEntity&> StillInProductionEvent;  // a double-tapped target has nothing to give yet
    Event<GameEntity&> TooTiredEvent;           // a keeper that was dropped on a target cannot work

private:
    IJobTarget* FindTarget(const IJobWithTargetController& job, const GameEntity& worker) const;
    static IJobTarget* FindTargetAt(Vector2 place, const IJobWithTargetController& job, const GameEntity& worker);
    void OnDoubleTap(GameEntity& entity);
    void SendWorker(IJobWithTargetController& job, IJobTarget& target, const Entities& ready);
    void OnPointSelected(Vector3 point);
    void OnDrop(GameEntity& worker);

    void StartJob(IJobWithTargetController& job, GameEntity& worker, GameEntity& target, JobTrigger trigger);
    void OnJobStart(IJobController& job, GameEntity& worker);
    void OnJobEnd(GameEntity& worker);
    void AbortJob(GameEntity& worker, const IEntityLock& cause);

    std::vector<BaseGameController*> allJobControllers;
    std::vector<IJobWithTargetController*> jobsWithTarget;
    std::vector<IJobWithPointController*> jobsWithPoint;
    OrderedMap<const GameEntity*, IJobController*> workersMap;
    EntitiesLockObserver workerDependencies;
};

}  // namespace Game
