#include "scenarios/GameScenario.h"

#include <algorithm>
#include <list>

#include "game/actions/GameConditionTracker.h"
#include "game/stage/GameStageController.h"

using Game::GameConditionTracker;

namespace App {
namespace {

// While a world is being built, it has no interface, no quests, no static scenarios and not yet its camera's place.
Routine UntilWorldIsBuilt() {
    if (!Game::GameStageController::IsWorldActive()) co_await Until(Game::GameStageController::IsWorldActive);
}

Routine WaitForAll(std::vector<Game::GameCondition> conditions) {
    if (conditions.empty()) co_return;
    co_await UntilWorldIsBuilt();
    std::list<GameConditionTracker> trackers;
    for (const Game::GameCondition& condition : conditions) trackers.emplace_back(condition).Start();
    const auto allAreMet = [&] { return std::ranges::all_of(trackers, &GameConditionTracker::IsComplete); };
    if (!allAreMet()) co_await Until(allAreMet);
}

Routine WaitForStart(const GameScenarioConfig* config) {
    if (config->latestStart.empty()) co_await WaitForAll(config->startConditions);
    else co_await FirstOf(WaitForAll(config->startConditions), WaitForAll(config->latestStart));
}

// The number of steps when none has it.
int IndexOf(const GameScenarioActions& steps, std::string GameScenarioAction::* name, std::string_view wanted) {
    const auto found = std::ranges::find_if(steps, [&](const auto& step) { return (*step).*name == wanted; });
    return static_cast<int>(found - steps.begin());
}

}  // namespace

GameScenario::GameScenario(const GameScenarioConfig& config, Game::GameManager& manager)
    : config(config), context(manager, config.name) {
    counting = context.CountedEvent.Subscribe([this] { UpdateEvent.Raise(*this); });
}

void GameScenario::Load(const ScenarioControllerState& saved) {
    const GameScenarioState* state = saved.map.Find(config.name);
    if (state) context.state = *state;
    // Until its first step is done, its restrictions are its own: another script of this name may have saved the state.
    if (!state || FinishedSteps() <= 0) {
        context.state = config.initialState;
        if (state) {
            context.state.progress = state->progress;
            context.state.counted = state->counted;
        }
    }
    if (SavesActionIds() && FinishedSteps() > StepCount())
        LogWarning("The scenario {} has no step {} any more, and counts as complete", Name(), GetState().lastActionId);
    if (!IsComplete()) context.ApplyHudState();
}

// Beyond the number of steps for a saved id that the script no longer has.
int GameScenario::FinishedSteps() const {
    const GameScenarioState& state = context.state;
    if (!SavesActionIds()) return state.progress;
    if (state.lastActionId.empty()) return 0;
    return IndexOf(config.actions, &GameScenarioAction::actionId, state.lastActionId) + 1;
}

bool GameScenario::IsComplete() const { return !config.isContinuous && FinishedSteps() >= StepCount(); }

// Where ids are saved, a label counts only once a later step has finished too.
bool GameScenario::IsLabelComplete(std::string_view label) const {
    const int labelled = IndexOf(config.actions, &GameScenarioAction::Label, label);
    return labelled < StepCount() && labelled < FinishedSteps() - (SavesActionIds() ? 1 : 0);
}

bool GameScenario::HasLabel(std::string_view label) const {
    return IndexOf(config.actions, &GameScenarioAction::Label, label) < StepCount();
}

// A scenario that fails does not go on until the world is entered again, so nothing may stay locked for it.
Routine GameScenario::Play() {
    try {
        co_await PlayToEnd();
    } catch (...) {
        context.UnloadState();
        throw;
    }
}

Routine GameScenario::PlayToEnd() {
    while (!IsComplete()) {
        const std::int64_t firstFrame = clocks.frameCount;
        co_await InitialPhase();
        context.ApplyState();
        if (!context.IsPlayable) co_return;
        co_await UntilWorldIsBuilt();
        co_await UpdateProgress();
        if (!config.isContinuous) break;
        Reset();
        if (clocks.frameCount == firstFrame) co_await NextFrame();
    }
    context.UnloadState();
    CompleteEvent.Raise(*this);
}

Routine GameScenario::InitialPhase() {
    if (SavesActionIds()) {
        if (FinishedSteps() == 0) co_await WaitForStart(&config);
        co_await NextFrame();
    } else if (context.state.progress < 0) {
        co_await WaitForStart(&config);
        context.state.progress = 0;
        UpdateEvent.Raise(*this);
    }
}

Routine GameScenario::UpdateProgress() {
    for (int index = FinishedSteps(); index < StepCount(); ++index) {
        GameScenarioAction& step = *config.actions[index];
        currentAction = &step;
        if (SavesActionIds()) {
            co_await step.ExecuteForAtLeastAFrame(&context);
            context.state.lastActionId = step.actionId;
        } else {
            co_await step.Execute(&context);
            context.state.progress = index + 1;
        }
        currentAction = nullptr;
        context.ForgetCounted();
        UpdateEvent.Raise(*this);
    }
}

void GameScenario::Reset() {
    context.UnloadState();
    context.state = config.initialState;
    context.ApplyState();
}

void GameScenario::Dispose() {
    if (GameScenarioAction* step = std::exchange(currentAction, nullptr)) Guard([&] { step->Dispose(context); });
}

}  // namespace App
