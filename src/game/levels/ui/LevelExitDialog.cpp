#include "game/levels/ui/LevelExitDialog.h"

#include "game/levels/StartLevelManager.h"
#include "game/worlds/GameLevelControllers.h"

using App::AppManager;

namespace Game {

DIALOG(LevelExitDialog, [] { return LevelExitDialogData{AppManager::instance->GetLevel(3)}; })

void LevelExitDialog::OnSetData() {
    restartPrice->SetText(std::to_string(App::StartLevelManager::PriceOf(*data.config).IntValue()));
}

void LevelExitDialog::Prepare() {
    OnClick(cancelButton, [this] { Hide(); });
    OnClick(toGardenButton, [this] { OnExitConfirm(); });
    OnClick(restartButton, [this] { OnRestart(); });
}

void LevelExitDialog::OnExitConfirm() {
    GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel();
    Hide();
    if (!level) return;
    level->OnLevelQuit();
    level->ExitLevel();
}

// It stays open when the restart is not paid.
void LevelExitDialog::OnRestart() {
    if (GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel()) level->OnLevelQuit();
    AppManager::startLevelManager->RestartLevel({"restart_level", restartEnergyIcon}, [self = Ref(this)](bool started) {
        if (started && self) self->Hide();
    });
}

}  // namespace Game
