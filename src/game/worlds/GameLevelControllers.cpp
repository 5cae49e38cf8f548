#include "game/worlds/GameLevelControllers.h"

#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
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
    const bool reset = !AppManager::profile->GetLevelIsInProgress(gameLevelConfig->id);
    AppManager::profile->UpdateLevelIsInProgress(gameLevelConfig->id, true);
    return {gameLevelConfig, reset};
}

void GameLevelControllerBase::StartUp() {
    using enum GameControllerId;
    GameStageController::StartUp();
    backButtonEnabled = false;
    gameManager->SetControllerWhiteList(~(Stamina | EntitySell | Grow | NewShopItems | Goals), this);
}

GameStageController::Plan GameLevelController::Prepare() {
    HardcodeQuestsReward(*ConfigToLoad, starRewardRule);
    return GameLevelControllerBase::Prepare();
}

}  // namespace Game
