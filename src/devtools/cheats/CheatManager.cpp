#include "devtools/cheats/CheatManager.h"

#include "app/AppManager.h"
#include "app/Restart.h"
#include "devtools/cheats/CheatDialog.h"
#include "devtools/cheats/CheatPanel.h"
#include "devtools/stats/Stats.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameEntity.h"
#include "game/core/GameManager.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "levels/LevelMapData.h"
#include "wiki/ui/WikiManager.h"

using namespace Game;
using Orvalib::GameConfig, Orvalib::StatsRenderingPrefs;

namespace App {
namespace {

// The cell in the middle of the view.
Vector3 SpawnCell() { return Vector3(CellAt(CameraController::GetIsometricPositionUnderCamera())); }

void Run(const CheatDataSetCurrency& cheat) {
    AppManager::currency->GetStorage(cheat.type).Write()->SetAmount(cheat.amount);
}

void Run(const CheatDataDragons& cheat) {
    using enum CheatDataDragons::Action;
    if (!GameStageController::IsWorldActive()) return;
    switch (cheat.action) {
    case AllSleep: return GameManager::current->staminaController->MoveToRestAll();
    case AllWakeUp: return GameManager::current->staminaController->MoveFromRestAll();
    case Spawn: EntityCreator{.position = SpawnCell()}.SpawnSingle(cheat.entityType);
    }
}

void Run(const CheatDataSpawnEntity& cheat) {
    if (GameStageController::IsWorldActive())
        EntityCreator{.position = SpawnCell(), .useOrbForLefts = true}.SpawnSingle(cheat.entityType);
}

// In a running game the world and every module would save their old state again, so the game starts anew.
void Run(const CheatDataProgress& cheat) {
    if (cheat.action == CheatDataProgress::Action::ResetProgress)
        Restart::Current() = {.wanted = true, .asNewPlayer = true};
}

void Run(const CheatDataLevels& cheat) { PassLevels(cheat.level); }

void Run(const CheatDataTrackers& cheat) {
    StatsRenderingPrefs& prefs = *StatsRenderingPrefs::instance;
    if (cheat.fps) prefs.SetShowFPS(*cheat.fps);
    if (cheat.memoryInfo) prefs.SetShowMemoryInfo(*cheat.memoryInfo);
    if (cheat.memoryUsage) prefs.SetShowMemoryUsage(*cheat.memoryUsage);
}

void Run(const CheatDataWiki& cheat) {
    if (cheat.unlockAll) WikiCheatParams::unlockAll = *cheat.unlockAll;
    if (cheat.showAll) WikiCheatParams::showAll = *cheat.showAll;
    if (cheat.showAll == true) WikiCheatParams::unlockAll = true;
    AppManager::wikiManager->ReopenWiki();
}

}  // namespace

void RunCheat(const CheatData& cheat) {
    std::visit([](const auto& record) { Run(record); }, cheat);
}

APP_MODULE(CheatManager, cheatManager, stats)

Routine CheatManager::Init() {
    WikiCheatParams::unlockAll = WikiCheatParams::showAll = false;
    if (GameConfig::buildConfig.console) {
        Object().AddChild("CheatPanel").Add<CheatPanel>();
        HideUI();
    }
    return BaseAppModule::Init();
}

bool CheatManager::CanShowUI() {
    return GameConfig::buildConfig.console && AppManager::instance && AppManager::cheatManager->uiShown;
}

void CheatManager::SetShown(bool shown) {
    uiShown = shown;
    StatsRenderingPrefs::instance->SetGlobalVisible(shown);
    (shown ? ShowUIEvent : HideUIEvent).Raise();
}

void CheatManager::ShowCheatDialog() {
    if (!AppManager::dialogManager->IsShown<CheatDialog>())
        AppManager::dialogManager->ShowDialog<CheatDialog>({}, UI::Above);
}

void CheatManager::ProcessCheatAction(const CheatData& cheat) {
    if (GameConfig::buildConfig.console) RunCheat(cheat);
}

void CheatManager::SetStatsVisible(bool value) {
    RunCheat(CheatDataTrackers{.memoryInfo = value, .memoryUsage = value});
}

}  // namespace App
