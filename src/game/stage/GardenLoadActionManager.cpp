/*
 * Holds back queued actions until a stage of type Garden raises the world enter event, to which
 * Init subscribes.
 */
#include "game/stage/GardenLoadActionManager.h"

#include "app/AppManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;

namespace App {

APP_MODULE(GardenLoadActionManager, gardenLoadActionManager)

Routine GardenLoadActionManager::Init() {
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](const GameStageController& stage) {
        if (stage.LevelType() == GameLevelType::Garden) ExecuteGardenActions();
    });
    return BaseAppModule::Init();
}

void GardenLoadActionManager::AddGardenLoadActions(std::unique_ptr<GardenLoadActionBase> action) {
    gardenLoadActions.push_back(std::move(action));
}

void GardenLoadActionManager::FillGardenLoadActions(Actions actions) {
    for (auto& action : actions) AddGardenLoadActions(std::move(action));
}

void GardenLoadActionManager::ExecuteGardenActions() {
    // The member is emptied before the first action runs, so an action that queues another does
    // not change the list under this loop.
    for (const auto& action : std::exchange(gardenLoadActions, {})) Guard([&] { action->Execute(); });
}

}  // namespace App
