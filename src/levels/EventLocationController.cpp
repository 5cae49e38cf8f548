#include "levels/EventLocationController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameManager.h"
#include "game/designs/GameStageConfig.h"
#include "game/player/ProfileManager.h"

namespace Game {

COMPONENT(EventLocationController)

GameStageController::Plan EventLocationController::Prepare() {
    App::AppManager::profile->UpdateLevelIsInProgress(ConfigToLoad->id, true);
    HardcodeQuestsReward(*ConfigToLoad, starRewardRule);
    return {ConfigToLoad.get()};
}

void EventLocationController::StartUp() {
    using enum GameControllerId;
    GameStageController::StartUp();
    backButtonEnabled = false;
    App::PVAnalyticsEvent(App::AEvent::eventLocationStart, {{"level", *StageConfig()}}).Send();
    gameManager->SetControllerWhiteList(~(Stamina | EntitySell | NewShopItems), this);
}

void EventLocationController::ExitEventLocation() {
    App::PVAnalyticsEvent(App::AEvent::eventLocationExit, {{"level", *StageConfig()}}).Send();
    LocationExitEvent.Raise();
}

void EventLocationController::RunWorldExitCommand() {
    App::PVAnalyticsEvent(App::AEvent::tapExitLevel, {{"level", StageConfig()->id}}).Send();
    ExitEventLocation();
}

}  // namespace Game
