// The statistics of the running level, for testers: a dialog and the button of the HUD that opens it.

#include "engine/device/Clipboard.h"
#include "engine/ui/Label.h"
#include "levels/GameLevelControllers.h"
#include "levels/StatisticsController.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"

using namespace Game;

namespace UI {
namespace {

struct StatisticsDialogData {
    std::string statistics, statisticsInTsvFormat;
};

class StatisticsDialog : public Dialog<StatisticsDialogData> {
public:
    Ref<Label> text;
    Ref<Button> copyButton;
    FIELDS(StatisticsDialog, Inherited<BaseDialog>(*this), text, copyButton)

private:
    void OnSetData() override { text->SetText(data.statistics); }
    void Prepare() override {
        OnClick(copyButton, [this] { Clipboard::SetText(data.statisticsInTsvFormat); });
    }
};

class StatisticsButtonHudView : public BaseHudView {
public:
    Ref<ButtonUiView> statisticsButton;
    FIELDS(StatisticsButtonHudView, statisticsButton)

    HudViewId Id() const override { return HudViewId::Statistics; }
    void Subscribe() override { whileEnabled += statisticsButton->ClickEvent.Subscribe(OnClick); }

private:
    static void OnClick() {
        if (const auto* level = GameStageController::current->Object().Get<StatisticsController>())
            App::AppManager::dialogManager->ShowDialog<StatisticsDialog>(
                {level->GetStatistics(), level->GetStatisticsTsv()}, Above);
    }
};

}  // namespace

DIALOG(StatisticsDialog, [] { return StatisticsDialogData{"Level: 1\nTime: 01:30\nMerges: 12", "1\t01:30\t12"}; })
COMPONENT(StatisticsButtonHudView)

}  // namespace UI
