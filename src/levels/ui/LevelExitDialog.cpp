#include "levels/ui/LevelExitDialog.h"

#include "game/player/ProfileManager.h"
#include "levels/GameLevelControllers.h"
#include "levels/StartLevelManager.h"

using App::AppManager;

namespace Game {

DIALOG(LevelExitDialog, [] { return LevelExitDialogData{AppManager::instance->GetLevel(3)}; })

void LevelExitDialog::OnSetData() {
    const int price = AppManager::profile->PriceOf(*data.config).IntValue();
    text->ShowKey(price > 0 ? "level_exit_dialog_text_costs" : "level_exit_dialog_text");
    restartPrice->SetText(std::to_string(price));
    restartPrice->Object().SetActive(price > 0);
    restartEnergyIcon->Object().SetActive(price > 0);
}

void LevelExitDialog::Prepare() {
    OnClick(cancelButton, [this] { Hide(); });
    OnClick(toGardenButton, [this] { OnExitConfirm(); });
    OnClick(restartButton, [this] { OnRestart(); });
}

// Either way out closes the dialog with the level, and only then. What still flew when it opened may win the level,
// which is then not given up.
void LevelExitDialog::OnExitConfirm() {
    GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel();
    if (!level || level->IsComplete()) return Hide();
    level->OnLevelQuit();
    level->ExitLevel();
}

void LevelExitDialog::OnRestart() {
    if (GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel()) level->OnLevelQuit();
    AppManager::startLevelManager->RestartLevel({"restart_level", restartEnergyIcon});
}

}  // namespace Game
