#include "scenarios/TutorialManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/Features.h"
#include "app/config/FeaturesManager.h"
#include "framework/GameConfig.h"
#include "framework/tables/CsvReader.h"
#include "game/player/ProfileManager.h"
#include "scenarios/scripts/Scripts.h"
#include "scenarios/scripts/TutorialSets.h"

using namespace Orvalib;

namespace App {

APP_MODULE(TutorialManager, tutorials, resourceProvider)

std::vector<GameScenarioConfig*> TutorialManager::GetTutorialsList() {
    std::vector<GameScenarioConfig*> list;
    for (GameScenarioConfig& script : setInUse) list.push_back(&script);
    return list;
}

std::string_view TutorialManager::IndicatedSet() const {
    if (!overriddenSet.empty()) return overriddenSet;
    const TutorialSetsConfig* row = configs.Find(mainRow);
    return row ? std::string_view(row->setName) : "";
}

bool TutorialManager::HidesLevelsAtFirst() const { return TutorialSetHidesLevels(IndicatedSet()); }

std::vector<GameScenarioConfig> TutorialManager::GetAdditionalScenarios() {
    std::vector<GameScenarioConfig> scripts;
    scripts.push_back(Tutorials::StoryEnd());
    if (AppManager::features->IsFeatureEnabled(Features::DoubleMerge))
        scripts.push_back(Tutorials::DoubleMergeContainerTutorial());
    return scripts;
}

void TutorialManager::GenerateSetInUse() {
    const bool known = std::ranges::count(TutorialSetNames(), IndicatedSet()) > 0;
    const std::string_view name = known ? IndicatedSet() : fallbackSet;
    setInUse = BuildTutorialSet(name);
    if (known) std::ranges::move(GetAdditionalScenarios(), std::back_inserter(setInUse));
    LogInfo("Tutorial set: {}", name);
}

void TutorialManager::OnFirstLaunch() {
    if (IsIndicatedBalance("balance_april_2021") || IsIndicatedBalance("balance_md"))
        AppManager::profile->SetNewAprilBalance(true);
}

void TutorialManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const TutorialSetsConfig& row : CsvReader::Read<TutorialSetsConfig>(csv, asset)) configs[row.id] = row;
}

Routine TutorialManager::Init() {
    if (GameConfig::buildConfig.tutorial) GenerateSetInUse();
    isInitialized = true;
    co_return;
}

}  // namespace App
