#pragma once

#include <list>

#include "events/LiveEvent.h"
#include "game/actions/GameConditionTracker.h"
#include "game/data/GameLevelType.h"

// What the systems of all kinds of event build on.
namespace App {

// Whether a world of that kind is running.
bool IsPlayerIn(Game::GameLevelType stage);

// A system that works only while a world runs: it starts anew in each.
class AbstractStageSystem : public Orvalib::ISystem {
public:
    explicit AbstractStageSystem(LiveEvent& event) : event(event) {}

    void Start() final;
    void Stop() final;

protected:
    virtual void OnStart() = 0;
    virtual void OnStop() {}

    LiveEvent& event;

private:
    void SetStarted(bool value);

    bool isStarted = false;
    Subscriptions stages;
};

// Counts game actions, from 0 in each world.
class GameConditionTrackingSystem : public AbstractStageSystem {
public:
    using AbstractStageSystem::AbstractStageSystem;

protected:
    virtual std::vector<Game::GameCondition> GetConditions() const = 0;
    virtual void OnTrackerUpdate(Game::GameConditionTracker& tracker) = 0;

    void OnStart() override;
    void OnStop() override;

    std::list<Game::GameConditionTracker> trackers;

private:
    Subscriptions updates;
};

// Adds what every event does: waiting for its start conditions, opening its dialogs, and reporting its start.
void RegisterCommonSystems(LiveEvent& event);

}  // namespace App
