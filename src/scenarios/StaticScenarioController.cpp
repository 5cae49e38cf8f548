#include "scenarios/StaticScenarioController.h"

#include "framework/GameConfig.h"
#include "game/stage/GameStageController.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

PKey Slot() { return PKey::Create("StaticTutorialController", PKey::Type::Game); }

}  // namespace

Routine StaticScenarioController::Init(std::vector<GameScenarioConfig*> given) {
    configs = std::move(given);
    co_await PersistenceManager::LoadAsync<ScenarioControllerState>(
        Slot(), [this](ScenarioControllerState loaded) { state = std::move(loaded); });
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto& stage) { OnWorldEnter(stage); });
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([this](auto&) { OnWorldExit(); });
}

const GameScenario* StaticScenarioController::TryGetScenario(std::string_view name) const {
    for (const auto& scenario : tutorials)
        if (scenario->Name() == name) return scenario.get();
    return nullptr;
}

bool StaticScenarioController::IsScenarioComplete(std::string_view name) const {
    const GameScenario* scenario = TryGetScenario(name);
    return !GameConfig::buildConfig.tutorial || (scenario && scenario->IsComplete());
}

void StaticScenarioController::OnWorldEnter(GameStageController& stage) {
    if (stage.LevelType() == GameLevelType::Editor) return;
    for (const GameScenarioConfig* config : configs) {
        GameScenario& scenario = *tutorials.emplace_back(std::make_unique<GameScenario>(*config, *stage.gameManager));
        scenario.context.IsPlayable =
            stage.LevelType() == GameLevelType::Garden || config->location == ScenarioLocation::STATIC;
        scenario.Load(state);
    }
    // Only now, so that one which waits for another finds it loaded.
    for (const auto& scenario : tutorials) {
        if (scenario->IsComplete()) continue;
        whileInWorld += scenario->UpdateEvent.Subscribe([this](auto&) { dirty = true; });
        whileInWorld +=
            scenario->CompleteEvent.Subscribe([this](GameScenario& done) { ScenarioCompleteEvent.Raise(done.Name()); });
        StartRoutine(scenario->Play());
    }
}

// Progress of this very frame is saved first, and what stopping a scenario sets off in another counts no more.
void StaticScenarioController::OnWorldExit() {
    SaveIfDirty();
    whileInWorld.Clear();
    StopRoutines();
    for (auto& scenario : std::exchange(tutorials, {})) {
        scenario->Dispose();
        Retire(std::move(scenario));
    }
}

void StaticScenarioController::OnDestroyed() {
    OnWorldExit();
    AutoSaved::OnDestroyed();
}

void StaticScenarioController::WriteState() {
    for (const auto& scenario : tutorials) state.map[scenario->Name()] = scenario->GetState();
    PersistenceManager::Save(state, Slot(), false);
}

}  // namespace App
