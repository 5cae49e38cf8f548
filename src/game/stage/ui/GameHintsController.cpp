#include "game/stage/ui/GameHintsController.h"

#include "app/AppManager.h"
#include "game/core/GameManager.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"

namespace Game {
namespace {

// The hint button. It shows while there is a hint that is not being read.
class GameHintHudView : public UI::BaseHudView {
public:
    Ref<UI::ButtonUiView> button;
    FIELDS(GameHintHudView, button)

    void OnUpdate() override { button->Object().SetActive(Hints().HasHints() && !Hints().IsDialogOpened()); }

private:
    static GameHintsController& Hints() { return *GameManager::current->Get<GameHintsController>(); }

    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([] { Hints().ShowHint(); });
    }
};

}  // namespace

WORLD_CONTROLLER(GameHintsController)
COMPONENT(GameHintHudView)

void GameHintsController::ShowHint() {
    if (lastHint)
        narrativeDialog = &App::AppManager::dialogManager->ShowDialog<UI::NarrativeDialog>(*lastHint, UI::Queued);
}

}  // namespace Game
