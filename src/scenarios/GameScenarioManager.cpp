#include "scenarios/GameScenarioManager.h"

#include <algorithm>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "framework/GameConfig.h"
#include "game/designs/GameStageConfig.h"
#include "scenarios/StaticScenarioController.h"
#include "scenarios/TutorialManager.h"

using namespace Orvalib;

namespace App {

APP_MODULE(GameScenarioManager, scenarios, resourceProvider, tutorials)

Routine GameScenarioManager::Init() {
    staticController = &RequireComponent<StaticScenarioController>();
    untilDestroyed += staticController->ScenarioCompleteEvent.Subscribe(
        [this](const std::string& name) { StaticScenarioCompleteEvent.Raise(name); });
    co_await staticController->Init(GetScenarios({ScenarioLocation::GARDEN_GLOBAL, ScenarioLocation::STATIC}));
    isInitialized = true;
    PersistenceManager::Save(AppManager::versionCode, PKey::Create("PREV_APP_VERSION", PKey::Type::Tech), true);
}

GameScenarioManager::Configs GameScenarioManager::AllScenarios() {
    Configs all;
    if (!GameConfig::buildConfig.tutorial) return all;
    for (BaseAppModule* module : AppManager::modules) {
        auto* provider = dynamic_cast<ITutorialsProvider*>(module);
        if (!provider) continue;
        // A name is a save slot. So a dialogue that stands in for a script gives way in the sets that have the script.
        for (GameScenarioConfig* config : provider->GetTutorialsList())
            if (!std::ranges::count(all, config->name, &GameScenarioConfig::name)) all.push_back(config);
    }
    return all;
}

GameScenarioManager::Configs GameScenarioManager::GetScenarios(
    std::initializer_list<std::string_view> locations) const {
    Configs configs = AllScenarios();
    std::erase_if(configs, [&](const GameScenarioConfig* config) {
        return !std::ranges::count(locations, config->location) || !config->IsApplicable();
    });
    return configs;
}

GameScenarioManager::Configs GameScenarioManager::GetScenarios(const Game::GameStageConfig& stage) const {
    return GetScenarios({stage.IsGarden() ? std::string_view(ScenarioLocation::GARDEN) : stage.id});
}

bool GameScenarioManager::IsStaticScenarioComplete(std::string_view name) const {
    return staticController && staticController->IsScenarioComplete(name);
}

const GameScenario* GameScenarioManager::TryGetStaticScenario(std::string_view name) const {
    return staticController ? staticController->TryGetScenario(name) : nullptr;
}

void GameScenarioManager::CompleteTutorial() {
    PersistenceManager::Save(1, PKey::Create("TutorialComplete", PKey::Type::Game), false);
}

void GameScenarioManager::SetFlag(const std::string& flag) {
    if (HasFlag(flag)) return;
    Change().Flags.Add(flag);
    FlagSetEvent.Raise(flag);
}

}  // namespace App
