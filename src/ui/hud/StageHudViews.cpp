// The small views that need nothing but the stage.

#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "framework/localization/Loc.h"
#include "game/merge/ScoreController.h"
#include "game/stage/GameStageController.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"
#include "ui/tooltips/TooltipController.h"

using namespace Game;

namespace UI {
namespace {

// The player's points. A tap tells where they come from.
class ScoreView : public BaseHudView, public ITooltipTarget {
public:
    Ref<Label> textField;
    Ref<RectTransform> tooltipDock;
    FIELDS(ScoreView, textField, tooltipDock)

    HudViewId Id() const override { return HudViewId::Scores; }
    RectTransform& Dock() const override { return *tooltipDock; }

    void Subscribe() override {
        ScoreController& score = *GameManager::current->Get<ScoreController>();
        textField->SetText(std::to_string(score.TotalScore()));
        whileEnabled += score.ScoreUpdateEvent.Subscribe([this](int total) {
            textField->SetText(std::to_string(total));
            Effect().PlaySplash();
        });
        whileEnabled += Feature<ButtonUiView>()->ClickEvent.Subscribe([this] {
            TooltipController::current->ShowTooltip(
                {Orvalib::Loc::Str("scores_dialog_score"), Orvalib::Loc::Str("score_tooltip")}, *this);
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
