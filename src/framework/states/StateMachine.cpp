#include "framework/states/StateMachine.h"

#include <fmt/format.h>

#include "engine/core/Log.h"

namespace Orvalib {
namespace {

// Starts the system, and later stops it, only when the state was entered from the given one.
struct StateChangeObservingSystem final : ISystem {
    StateChangeObservingSystem(const StateMachine& machine, std::unique_ptr<ISystem> system, int fromStateId)
        : machine(machine), system(std::move(system)), fromStateId(fromStateId) {}

    void Start() override {
        enabled = machine.RuntimePreviousState() == fromStateId;
        if (enabled) system->Start();
    }
    void Stop() override {
        if (enabled) system->Stop();
    }

    const StateMachine& machine;
    const std::unique_ptr<ISystem> system;
    const int fromStateId;
    bool enabled = false;
};

struct StartAction final : ISystem {
    explicit StartAction(std::function<void()> action) : action(std::move(action)) {}
    void Start() override { action(); }

    const std::function<void()> action;
};

}  // namespace

// A system that fails must not leave the machine half changed.
void StateMachine::Registration::SetRunning(bool value) {
    if (std::exchange(running, value) == value) return;
    ISystem* const changed = system.get();
    Guard([&] { value ? changed->Start() : changed->Stop(); });
}

// By index, for a system may register another.
template <class Action>
void StateMachine::ForEachSystem(bool global, Action action) {
    for (std::size_t index = 0; index < systems.size(); ++index)
        if (systems[index].IsGlobal() == global) action(systems[index]);
}

void StateMachine::AddState(int id, bool isEntry) {
    transitionMap[id].clear();
    if (!isEntry) return;
    if (entryId) throw std::logic_error("The entry state is already set");
    entryId = id;
}

void StateMachine::TransitionFrom(int id, Transition transition) {
    if (!HasState(id))
        throw std::logic_error(fmt::format("The state machine doesn't contains the source state {}", id));
    transitionMap[id].push_back(std::move(transition));
}

StateMachine::Transition StateMachine::GetRevertTransition() const {
    return [this] { return PreviousState(); };
}

void StateMachine::RegisterSystem(std::unique_ptr<ISystem> system, std::vector<int> stateIds) {
    for (const int id : stateIds)
        if (!HasState(id)) throw std::logic_error(fmt::format("State {} not found", id));
    Registration& added = systems.emplace_back(std::move(system), std::move(stateIds));
    if (currentState && (added.IsGlobal() || added.BelongsTo(*currentState))) added.SetRunning(true);
}

std::unique_ptr<ISystem> StateMachine::AsStateChangeObserver(std::unique_ptr<ISystem> system, int fromStateId) const {
    return std::make_unique<StateChangeObservingSystem>(*this, std::move(system), fromStateId);
}

void StateMachine::OnEntryFrom(int fromStateId, std::vector<int> stateIds, std::function<void()> action) {
    RegisterSystem(AsStateChangeObserver(std::make_unique<StartAction>(std::move(action)), fromStateId),
                   std::move(stateIds));
}

void StateMachine::Start(StateMachineState& position) {
    if (currentState) throw std::logic_error("The state machine is already running");
    if (!entryId) throw std::logic_error("The state machine doesn't have the entry state id");
    saveInfo = &position;
    ChangeState(position.currentState.value_or(*entryId));
    ForEachSystem(true, [](Registration& each) { each.SetRunning(true); });
}

void StateMachine::Update() {
    if (!currentState) return;
    ++currentStateTicks;
    for (const bool global : {true, false})
        ForEachSystem(global, [](Registration& each) {
            if (each.running) each.system->Update();
        });
    if (const std::optional<int> target = FindTarget()) ChangeState(*target);
}

std::optional<int> StateMachine::FindTarget() const {
    if (const std::optional<int> target = globalTransition()) return target;
    if (const auto own = transitionMap.find(*currentState); own != transitionMap.end())
        for (const Transition& transition : own->second)
            if (const std::optional<int> target = transition()) return target;
    return {};
}

void StateMachine::ChangeState(int target) {
    if (currentState == target) return;
    runtimePreviousState = currentState;
    if (currentState) {
        saveInfo->previousState = currentState;
        previousStateTickCount = currentStateTicks;
    }
    currentStateTicks = 0;
    ForEachSystem(false, [target](Registration& each) {
        if (!each.BelongsTo(target)) each.SetRunning(false);
    });
    currentState = saveInfo->currentState = target;
    ForEachSystem(false, [target](Registration& each) {
        if (each.BelongsTo(target)) each.SetRunning(true);
    });
    StateEnterEvent.Raise(target);
}

void StateMachine::Destroy() {
    for (const bool global : {true, false}) ForEachSystem(global, [](Registration& each) { each.SetRunning(false); });
    systems.clear();
    transitionMap.clear();
    currentState = entryId = std::nullopt;
    saveInfo = nullptr;
}

}  // namespace Orvalib
