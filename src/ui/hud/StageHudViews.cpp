// The small views that need nothing but the stage.

#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "game/merge/ScoreController.h"
#include "game/stage/GameStageController.h"
#include "game/views/sound/SoundManager.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"

using namespace Game;

namespace UI {
namespace {

// The player's trophies. It leads nowhere, but answers a tap.
class ScoreView : public BaseHudView {
public:
    Ref<Label> textField;
    FIELDS(ScoreView, textField)

    HudViewId Id() const override { return HudViewId::Scores; }

    void Subscribe() override {
        ScoreController& score = *GameManager::current->Get<ScoreController>();
        textField->SetText(std::to_string(score.TotalScore()));
        whileEnabled += score.ScoreUpdateEvent.Subscribe([this](int total) {
            textField->SetText(std::to_string(total));
            Effect().PlaySplash();
        });
        whileEnabled += Ref(Object().Get<Button>())->RefusedEvent.Subscribe([this] {
            Effect().PlaySplash();
            SoundManager::playSfx(Sfx::ui_button_click);
        });
    }
};

// The way out of a level or an event's island, also while the back key is switched off.
class ExitLevelHudView : public BaseHudView {
public:
    Ref<ButtonUiView> btn;
    FIELDS(ExitLevelHudView, btn)

    void Subscribe() override {
        whileEnabled += btn->ClickEvent.Subscribe([] { GameStageController::current->RunWorldExitCommand(); });
    }
};

}  // namespace

COMPONENT(ScoreView)
COMPONENT(ExitLevelHudView)

}  // namespace UI
