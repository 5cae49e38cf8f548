#pragma once

#include "game/actions/GameEvent.h"
#include "scenarios/Steps.h"

// Steps that hold a scenario until something has happened.
namespace App {

// Until every condition has reached its count. What it has counted is saved with the deed that it counted, so after a
// restart it does not wait for what has happened already.
struct WaitForAction {
    std::vector<Game::GameCondition> conditions;
    FIELDS(WaitForAction, conditions)
    Routine Execute(GameScenarioContext* context) const;

    // Whether this step was over when the game was ended.
    bool WasMet(const GameScenarioContext& context) const;
};

inline WaitForAction WaitFor(std::string action, std::string filter = {}, int count = 1) {
    return {{{std::move(action), std::move(filter), count}}};
}

// The same, and it keeps the cell of what it counted last for a later step.
struct PositionSavingAction {
    std::string savedPositionKey;
    std::vector<Game::GameCondition> conditions;
    FIELDS(PositionSavingAction, savedPositionKey, conditions)
    Routine Execute(GameScenarioContext* context) const;
};

struct WaitAction {
    float seconds = 0;            // of game time
    bool lockEverything = false;  // meanwhile no controller acts and the camera stands still
    FIELDS(WaitAction, seconds, lockEverything)
    Routine Execute(GameScenarioContext* context) const;
};

inline WaitAction LockedWait(float seconds) { return {seconds, true}; }

// Seconds of engine time, which a dialog does not stop.
struct WaitTimeAction {
    float waitTime = 0;
    FIELDS(WaitTimeAction, waitTime)
    Routine Execute(GameScenarioContext*) const { co_await Seconds(waitTime); }
};

struct WaitUntilAction {
    bool (*condition)();
    Routine Execute(GameScenarioContext*) const;
};

// Waits until that scenario of this world has passed its labelled step.
struct WaitForScenarioProgress {
    std::string scenarioName, actionLabel;
    FIELDS(WaitForScenarioProgress, scenarioName, actionLabel)
    Routine Execute(GameScenarioContext* context) const;
};

struct WaitForScenarioIsCompleteAction {
    std::string scenarioName;
    FIELDS(WaitForScenarioIsCompleteAction, scenarioName)
    Routine Execute(GameScenarioContext* context) const;
};

// Waits until no keeper has stamina left.
struct WaitAllTiredAction {
    Routine Execute(GameScenarioContext* context) const;
};

// Until the game has said that all keepers sleep. Without a home they cannot, and it is enough that all are tired. Who
// pays to wake one has no more to wait for, and might go on paying.
struct WaitUntilAllSleep {
    WaitForAction wait = WaitFor(Game::GameEvent::message_shown, "EverybodySleeps");
    FIELDS(WaitUntilAllSleep, wait)
    Routine Execute(GameScenarioContext* context) const;
};

// Leaves its steps out where keepers have no home to sleep in.
struct IfKeepersHaveAHome {
    Steps actions;
    Routine Execute(GameScenarioContext* context) const;
};

// A wait for something that takes a harvest. It gives up when no such plant has goods left: a keen player may have
// merged them all into one that bears once an hour.
struct WaitWhileHarvestable {
    std::string entityFilter;
    WaitForAction wait;
    FIELDS(WaitWhileHarvestable, entityFilter, wait)
    Routine Execute(GameScenarioContext* context) const;
};

// Whether it is free and has goods for a keeper.
bool CanBeHarvested(const Game::GameEntity& plant, const Game::GameManager& world);

// Asks at once, and then in every frame.
template <class Condition>
Routine AsSoonAs(Condition holds) {
    if (!holds()) co_await Until(holds);
}

// Whether the things on the board and in its storages are enough for a merge of this type.
bool CanStillMerge(Game::EntityType type, const Game::GameManager& world);
// Ends when they are too few.
Routine UntilMergeIsImpossible(Game::EntityType type, GameScenarioContext* context);

}  // namespace App
