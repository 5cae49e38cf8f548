#include "game/stage/StageVisitManager.h"

#include "app/AppManager.h"
#include "engine/core/Frame.h"
#include "game/stage/GameStageController.h"

namespace App {

APP_MODULE(StageVisitManager, stageVisit)

void StageVisitManager::Prepare() {
    untilDestroyed += Game::GameStageController::WorldEnterEvent.Subscribe(
        [this](auto&) { StartRoutine(TriggerAtEndOfFrame(TiggerReason::WorldEnter)); });
    untilDestroyed += Frame::Current().FocusEvent.Subscribe([this](bool focused) {
        if (focused) FocusTrigger();
    });
}

Routine StageVisitManager::TriggerAtEndOfFrame(TiggerReason reason) {
    co_await EndOfFrame();
    TriggerActions(reason);
}

void StageVisitManager::TriggerActions(TiggerReason reason) {
    if (!AppManager::CurrentStage()) return;
    // By index, for an action may register another.
    for (std::size_t i = 0; i < registeredActions.size(); ++i) Guard([&] { registeredActions[i]->TryTrigger(reason); });
}

}  // namespace App
