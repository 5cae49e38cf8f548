#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"
#include "game/touch/ConfirmationController.h"
#include "game/views/effects/EffectsController.h"

namespace Game {

class ConfirmWindowView : public EffectView {
public:
    Ref<Button> confirmButton;
    FIELDS(ConfirmWindowView, confirmButton)
};
COMPONENT(ConfirmWindowView)

// Shows the ConfirmationController's question as a button over the thing.
class ConfirmWindowController : public EffectsController {
public:
    void Prepare() override {
        EffectsController::Prepare();
        ConfirmationController& confirmation = *manager->Get<ConfirmationController>();
        untilDisposed += confirmation.AskedEvent.Subscribe([this](GameEntity& entity) { Show(entity); });
        untilDisposed += confirmation.rejectedEvent.Subscribe([this] {
            presses.End();
            if (const Ref<ConfirmWindowView> shown = std::exchange(confirmPopup, {})) shown->RemoveToPool();
        });
    }

private:
    void Show(GameEntity& entity) {
        confirmPopup = Take<ConfirmWindowView>("ConfirmWindow");
        confirmPopup->Root().SetTarget(&entity);
        presses = confirmPopup->confirmButton->ClickEvent.Subscribe(
            [this] { manager->Get<ConfirmationController>()->OnConfirmWindowPressed(); });
    }

    Ref<ConfirmWindowView> confirmPopup;
    Subscription presses;
};
WORLD_CONTROLLER(ConfirmWindowController)

}  // namespace Game
