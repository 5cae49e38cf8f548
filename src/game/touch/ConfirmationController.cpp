#include "game/touch/ConfirmationController.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "game/data/StageUtils.h"
#include "game/touch/DragController.h"
#include "game/touch/SelectionController.h"

namespace Game {

WORLD_CONTROLLER(ConfirmationController)

void ConfirmationController::Prepare() {
    const auto hide = [this](GameEntity&, IEntityLock&) { HideConfirmWindow(); };
    untilDisposed += manager->selectionController->OnUnlocked.Subscribe(hide);
    untilDisposed += manager->dragController->OnLocked.Subscribe(hide);
}

bool ConfirmationController::IsConfirmationRequired(const GameEntity& entity) {
    return entity.description.wikiEntityConfig.rarity >= EntityRarity::Epic || entity.description.requiredConfirm;
}

void ConfirmationController::RequestConfirmation(GameEntity& entity, Confirm confirm, bool isForNothing) {
    const bool wantsToBeAsked =
        App::AppManager::settingsManager->TryGetBoolSettingValue(App::SettingType::TapConfirmation);
    const bool isAsked = StageUtils::IsGarden() && (isForNothing || wantsToBeAsked);
    if (!isAsked || !IsConfirmationRequired(entity)) return confirm(entity);
    HideConfirmWindow();
    asked = &entity;
    pending = std::move(confirm);
    hiding = StartRoutine(HideLater());
    AskedEvent.Raise(entity);
}

Routine ConfirmationController::HideLater() {
    co_await At(clocks.real + cooldownBeforeHide / 1000.0);
    HideConfirmWindow();
}

void ConfirmationController::OnConfirmWindowPressed() {
    if (const Confirm confirm = pending; confirm && asked && !asked->destroyed) {
        confirmedEvent.Raise();
        confirm(*asked);
    }
    HideConfirmWindow();
}

void ConfirmationController::HideConfirmWindow() {
    StopRoutine(hiding);
    if (std::exchange(pending, {})) rejectedEvent.Raise();
}

}  // namespace Game
