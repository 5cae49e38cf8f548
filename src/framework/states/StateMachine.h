#pragma once

#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "engine/data/Types.h"
#include "framework/states/Transitions.h"

namespace Orvalib {

// Where a machine stands. Its owner saves it.
struct StateMachineState {
    std::optional<int> currentState, previousState;

    FIELDS(StateMachineState, currentState, previousState)
};

// A behaviour that runs while a machine is in one of its states. It goes on untouched from one of them to another.
class ISystem {
public:
    virtual ~ISystem() = default;
    virtual void Start() {}
    virtual void Update() {}
    virtual void Stop() {}
};

// A machine whose states are numbers. Its owner steps it once a frame, and each step changes the state once at most.
class StateMachine {
public:
    using Transition = Transitions::Transition;

    // ---- Building; each throws std::logic_error for a state that does not fit ----

    void AddState(int id, bool isEntry = false);
    void TransitionFrom(int id, Transition transition);  // the first that fires wins
    void TransitionFromAnyState(Transition transition) { globalTransition = std::move(transition); }  // before all
    Transition GetRevertTransition() const;  // back to the saved previous state
    // With no states given, the system runs in all. A running machine starts it at once if it belongs to the current
    // state.
    void RegisterSystem(std::unique_ptr<ISystem> system, std::vector<int> stateIds = {});
    // Makes a system start and stop only when its states are entered from that one in this run, and so never at a
    // resume. What this gives is then registered; it is not updated.
    std::unique_ptr<ISystem> AsStateChangeObserver(std::unique_ptr<ISystem> system, int fromStateId) const;
    // The same for an action at the entry.
    void OnEntryFrom(int fromStateId, std::vector<int> stateIds, std::function<void()> action);

    // ---- Running ----

    // Starts in the saved state, or else in the entry state, and keeps `position` up to date.
    void Start(StateMachineState& position);
    void Update();
    // Stops the systems for good.
    void Destroy();

    bool HasState(int id) const { return transitionMap.contains(id); }
    std::optional<int> CurrentState() const { return currentState; }
    std::optional<int> PreviousState() const { return saveInfo ? saveInfo->previousState : std::nullopt; }
    std::optional<int> RuntimePreviousState() const { return runtimePreviousState; }
    std::int64_t PreviousStateTickCount() const { return previousStateTickCount; }

    Event<int> StateEnterEvent;

private:
    struct Registration {
        bool IsGlobal() const { return stateIds.empty(); }
        bool BelongsTo(int state) const { return std::ranges::count(stateIds, state) > 0; }
        void SetRunning(bool value);

        std::unique_ptr<ISystem> system;
        std::vector<int> stateIds;
        bool running = false;
    };

    std::optional<int> FindTarget() const;
    void ChangeState(int target);
    template <class Action>
    void ForEachSystem(bool global, Action action);

    std::map<int, std::vector<Transition>> transitionMap;
    Transition globalTransition = Transitions::Never();
    std::vector<Registration> systems;
    std::optional<int> entryId, currentState, runtimePreviousState;
    std::int64_t currentStateTicks = 0, previousStateTickCount = 0;
    StateMachineState* saveInfo = nullptr;
};

}  // namespace Orvalib
