#pragma once

#include <functional>

#include "framework/utils/SmartFlag.h"
#include "game/core/BaseGameController.h"
#include "scenarios/ScenarioFlags.h"

namespace App {
class GameScenario;
struct ScenarioControllerState;
}  // namespace App

namespace Game {

// Plays the scenarios that belong to this world and saves them with it. It also holds the world's flags and triggers,
// by which scenarios steer the game and each other. Any name is a flag, and is false until somebody sets it.
class GameScenarioController : public BaseGameController {
public:
    GameScenarioController();
    ~GameScenarioController() override;

    bool HasFlag(std::string_view name) const;
    App::SmartFlag& GetFlag(std::string_view name) { return flags[name]; }
    void SetFlag(Owner source, std::string_view name);
    void RemoveFlag(Owner source, std::string_view name);
    void ClearFlags(Owner source);
    // Calls the handler at once with the value, and then on every change.
    Subscription SubscribeFlag(std::string_view name, std::function<void(bool)> handler);

    Event<>& TriggerEvent(std::string_view name) { return triggers[name]; }
    void Trigger(std::string_view name) { TriggerEvent(name).Raise(); }

    App::GameScenario* TryGetScenario(std::string_view name) const;
    bool HasScenario(std::string_view name) const { return TryGetScenario(name); }
    // True for every name in a build without tutorials.
    bool IsScenarioComplete(std::string_view name) const;
    // Whether the scenario has passed the step with this label.
    bool CheckScenarioProgress(std::string_view name, std::string_view actionLabel) const;

    Event<const std::string&> ScenarioCompleteEvent;

    void Prepare() override;
    void LoadFrom(const GameWorldState& state) override;
    void Activate() override;
    void OnWorldUpdate() override;
    void SaveTo(GameWorldState& state) override;
    void Deactivate() override;
    void Dispose() override;

private:
    OrderedMap<std::string, App::SmartFlag> flags;
    OrderedMap<std::string, Event<>> triggers;
    std::vector<std::unique_ptr<App::GameScenario>> scenarios;
    bool boardIsFull = false;
    const std::unique_ptr<App::ScenarioControllerState> saved;  // also of scenarios that this game does not have
};

}  // namespace Game
