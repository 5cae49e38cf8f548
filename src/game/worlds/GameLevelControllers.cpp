/*
 * Sets up and tears down level worlds on top of what the stage does. Prepare takes the config left
 * in the static ConfigToLoad and chooses between a fresh start and a resumed run, and StartUp then
 * narrows which controllers may work. The timed level adds a market tab at the start and removes
 * it on exit.
 */
#include "game/worlds/GameLevelControllers.h"

#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
#include "economy/market/MarketManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameManager.h"
#include "game/data/stages/GameLevelConfig.h"

using App::AppManager;

namespace Game {

COMPONENT(GameLevelController)
COMPONENT(GameTimeLevelController)
COMPONENT(TutorialLevelController)

GameStageController::Plan GameLevelControllerBase::Prepare() {
    gameLevelConfig = ConfigToLoad;
    // The flag must be read before the next line sets it. A first entry reads false and resets; a
    // run whose flag is still set reads true and resumes.
    const bool reset = !AppManager::profile->GetLevelIsInProgress(gameLevelConfig->id);
    AppManager::profile->UpdateLevelIsInProgress(gameLevelConfig->id, true);
    return {gameLevelConfig, reset};
}

void GameLevelControllerBase::StartUp() {
    using enum GameControllerId;
    GameStageController::StartUp();
    backButtonEnabled = false;
    // The list is a complement: it names every id except these five.
    gameManager->SetControllerWhiteList(~(Stamina | EntitySell | Grow | NewShopItems | Goals), this);
}

GameStageController::Plan GameLevelController::Prepare() {
    // Reads ConfigToLoad because gameLevelConfig is set only by the base call below.
    HardcodeQuestsReward(*ConfigToLoad, starRewardRule);
    return GameLevelControllerBase::Prepare();
}

// The market sells the level's own products on a tab of their own.
void GameTimeLevelController::StartUp() {
    GameLevelControllerBase::StartUp();
    AppManager::marketManager->FillProductSet(App::ProductSet::TIME_LEVEL, gameLevelConfig->timeLevelConfig.productIds);
    AppManager::marketManager->RegisterTab(App::ProductSet::TIME_LEVEL, App::MarketTabId::TimeLevel, 3);
}

void GameTimeLevelController::OnExitWorld() {
    // Undoes StartUp in reverse, so the tab is gone before its products are.
    AppManager::marketManager->UnregisterTab(App::MarketTabId::TimeLevel);
    AppManager::marketManager->ClearProductSet(App::ProductSet::TIME_LEVEL);
    GameLevelControllerBase::OnExitWorld();
}

}  // namespace Game
