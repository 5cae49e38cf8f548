#include "app/AppManager.h"
#include "engine/device/Preferences.h"
#include "game/core/BaseGameController.h"
#include "services/ui/Notices.h"
#include "ui/dialogs/DelayedDialogManager.h"

using App::AppManager;

namespace Game {
namespace {

// Tells the player that the device refuses to save, as long as that can be mended, and again after a while.
class DiskFullWarning final : public BaseGameController {
public:
    void Activate() override {
        BaseGameController::Activate();
        StartRoutine(Watch());
    }
    void Deactivate() override {
        StopRoutines();
        BaseGameController::Deactivate();
    }

private:
    static constexpr double secondsBetweenWarnings = 180;

    static Routine Watch() {
        const Preferences& store = Preferences::Current();
        for (;; co_await RealSeconds(secondsBetweenWarnings)) {
            co_await Until([&] { return store.IsFailing() && AppManager::delayedDialogs->IsQuiet(); });
            App::Notice warning = App::Notice::DiskFull();
            co_await Until([&] { return !store.IsFailing() || !warning.IsOpen(); });
            warning.Hide();
        }
    }
};

WORLD_CONTROLLER(DiskFullWarning)

}  // namespace
}  // namespace Game
