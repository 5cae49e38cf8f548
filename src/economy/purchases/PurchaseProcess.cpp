#include "economy/purchases/PurchaseProcess.h"

#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/logs/BaseLogHandler.h"
#include "game/designs/GameStageConfig.h"
#include "game/stage/GameStageController.h"

namespace App {

PurchaseContext::PurchaseContext() : appState(AppManager::info->State()) {
    if (const Game::GameStageController* stage = AppManager::CurrentStage()) level = stage->StageConfig();
}

void PurchaseProcess::Finish(bool success) {
    if (std::exchange(isFinished, true)) return;
    if (success) {
        product->Apply();
        AppManager::purchaseManager->OnPurchaseSuccess(*this);
    } else {
        AppManager::purchaseManager->OnPurchaseFail(*this);
    }
    product->Clear();
}

}  // namespace App
