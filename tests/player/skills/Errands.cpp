/*
 * Helpers with which the garden skills decide whether to act and see what came of it. One asks
 * whether the garden takes input now, one spaces out tries, two look at the topmost dialog. The
 * moments of the tries lie in the player's memory, one for each errand name.
 */
#include "tests/player/skills/Errands.h"

#include "app/AppManager.h"
#include "game/camera/CameraController.h"
#include "game/data/StageUtils.h"
#include "game/stage/GameStageController.h"
#include "game/touch/PickController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/garden/Garden.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;

namespace {

struct LastTries : std::map<std::string, RealMoment> {};

}  // namespace

bool IsFreeInGarden() {
    return GameStageController::IsWorldActive() && StageUtils::IsGarden() && !AppManager::dialogManager->HasDialog() &&
           World().Get<PickController>()->IsActive() && !GameStageController::CurrentCamera()->IsLocked();
}

bool IsTimeFor(Player& player, const std::string& errand, double seconds) {
    RealMoment& last = player.Memory<LastTries>()[errand];
    // The first try passes at once. A refusal leaves the stored moment alone, so frequent asking
    // does not put off the next try.
    if (last.IsSet() && clocks.real - last < seconds) return false;
    // Stamped before the caller acts, so a try that then fails also uses up its turn.
    last = clocks.real;
    return true;
}

bool IsOnTop(std::string_view dialog) {
    const UI::BaseDialog* top = AppManager::dialogManager->Top();
    return top && top->assetKey.name == dialog;
}

bool OpenDialog(Player& player, std::string_view buttonPath, std::string_view dialog) {
    return player.Click(buttonPath) && AwaitDialog(player, dialog);
}
