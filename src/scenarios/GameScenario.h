#pragma once

#include "engine/core/Event.h"
#include "scenarios/GameScenarioConfig.h"
#include "scenarios/GameScenarioContext.h"

namespace App {

// One run of a script in one world. It plays the steps from the saved progress on; a step that was interrupted begins
// again. When the last one is done, all that the scenario has placed on the world is taken back.
class GameScenario : public Referable {
public:
    GameScenario(const GameScenarioConfig& config, Game::GameManager& manager);

    // Takes the state that is saved under its name, or else the script's initial one. Only the HUD filter applies at
    // once; everything else waits for the start conditions.
    void Load(const ScenarioControllerState& saved);
    // Runs the steps. The controller may stop the routine in any frame.
    Routine Play();
    void Reset();
    // Disposes the running step. The scenario's effects are not taken back, because the world is about to end.
    void Dispose();

    const std::string& Name() const { return config.name; }
    bool IsContinuous() const { return config.isContinuous; }
    bool IsComplete() const;
    // Whether it has passed the first step with this label.
    bool IsLabelComplete(std::string_view label) const;
    bool HasLabel(std::string_view label) const;
    int FinishedSteps() const;
    const GameScenarioState& GetState() const { return context.state; }

    Event<GameScenario&> UpdateEvent;  // there is progress to save
    Event<GameScenario&> CompleteEvent;

    const GameScenarioConfig& config;
    GameScenarioContext context;

private:
    bool SavesActionIds() const { return config.version > 0; }
    int StepCount() const { return static_cast<int>(config.actions.size()); }
    Routine PlayToEnd();
    Routine InitialPhase();
    Routine UpdateProgress();

    GameScenarioAction* currentAction = nullptr;
    Subscription counting;
};

}  // namespace App
