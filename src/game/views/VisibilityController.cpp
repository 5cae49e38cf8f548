#include "game/core/BaseGameController.h"
#include "game/core/GameManager.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {
namespace {

// Hides entities while the mist covers them or they are inside something.
class VisibilityController : public BaseGameController {
public:
    void Prepare() override {
        const auto show = [](bool visible) {
            return [visible](GameEntity& entity, IEntityLock&) {
                if (entity.view) entity.view->SetVisible(visible);
            };
        };
        untilDisposed += dependencies.OnLocked.Subscribe(show(false));
        untilDisposed += dependencies.OnUnlocked.Subscribe(show(true));
        dependencies.AddDependencies({manager->mistController, manager->storehouseController});
        untilDisposed += manager->mistController->AppearEvent.Subscribe([](const GameEntity& entity) {
            if (entity.view) entity.view->AppearFromMistAnimation();
        });
    }

private:
    EntitiesLockObserver dependencies;
};

WORLD_CONTROLLER(VisibilityController)

}  // namespace
}  // namespace Game
