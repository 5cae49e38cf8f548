#pragma once

#include "framework/modules/BaseComponent.h"
#include "framework/persistence/AutoSaved.h"
#include "scenarios/GameScenario.h"

namespace Game {
class GameStageController;
}

namespace App {

// Plays the scenarios that follow the player from world to world, and saves them in a slot of their own.
class StaticScenarioController : public Orvalib::AutoSaved<Orvalib::BaseComponent> {
public:
    Routine Init(std::vector<GameScenarioConfig*> tutorials);

    const GameScenario* TryGetScenario(std::string_view name) const;
    // False between two worlds; true for every name in a build without tutorials.
    bool IsScenarioComplete(std::string_view name) const;

    Event<const std::string&> ScenarioCompleteEvent;

    void OnDestroyed() override;

private:
    void OnWorldEnter(Game::GameStageController& stage);
    void OnWorldExit();
    void WriteState() override;

    std::vector<GameScenarioConfig*> configs;
    ScenarioControllerState state;
    std::vector<std::unique_ptr<GameScenario>> tutorials;  // of the running world
    Subscriptions whileInWorld;
};

}  // namespace App
