// The question how the player likes the game, and the two dialogs that follow it.

#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/data/Text.h"
#include "engine/ui/TextField.h"
#include "services/rating/AppRaterManager.h"
#include "ui/dialogs/Dialog.h"

using Orvalib::AnalyticsValue;

namespace App {
namespace {

AppRaterManager& Rater() { return *AppManager::appRater; }

void ReportClick(std::string_view item, const AnalyticsValue::Map& content) {
    PVAnalyticsEvent(AEvent::buttonClick, {{"item", item}, {"content", content}}).Send();
}

struct AppRaterDialogData {
    AppRaterTrigger trigger = AppRaterTrigger::None;
};

// Closing any of the three, by its cross or the back key, postpones the next question.
class AppRaterDialog : public UI::Dialog<AppRaterDialogData> {
    void OnCloseButton() override {
        Rater().DelayNextShow(data.trigger);
        Hide();
    }
    void BackButtonAction() override { OnCloseButton(); }
};

class AppRaterEmotionsDialog : public AppRaterDialog {
public:
    Ref<Button> rateRedButton, rateOrangeButton, rateYellowButton, rateGreenButton;
    FIELDS(AppRaterEmotionsDialog, Inherited<BaseDialog>(*this), rateRedButton, rateOrangeButton, rateYellowButton,
           rateGreenButton)

    std::string AnalyticsName() const override { return "AppRater"; }
    AnalyticsValue AnalyticsDescription() const override { return AnalyticsValue::Map{{"reason", data.trigger}}; }

private:
    void Prepare() override {
        OnClick(rateRedButton, [this] { Choose(RateEmotion::Sad); });
        OnClick(rateOrangeButton, [this] { Choose(RateEmotion::Upset); });
        OnClick(rateYellowButton, [this] { Choose(RateEmotion::Fine); });
        OnClick(rateGreenButton, [this] { Choose(RateEmotion::Great); });
    }
    void Choose(RateEmotion emotion) {
        ReportClick("appRaterEmotionSend", {{"emotion", emotion}});
        if (emotion == RateEmotion::Great) Rater().ShowRateDialog(data.trigger);
        else Rater().ShowFeedbackDialog(data.trigger);
    }
};

class AppRaterFeedbackDialog : public AppRaterDialog {
public:
    Ref<Button> sendFeedbackButton;
    Ref<TextField> feedbackInput;
    FIELDS(AppRaterFeedbackDialog, Inherited<BaseDialog>(*this), sendFeedbackButton, feedbackInput)

    std::string AnalyticsName() const override { return "AppRater_feedback"; }

private:
    void Prepare() override {
        OnClick(sendFeedbackButton, [this] {
            const std::string_view message = Trim(feedbackInput->Text());
            if (!message.empty()) ReportClick("appRaterFeedbackSend", {{"message", message}});
            Hide();
        });
    }
};

class AppRaterRateDialog : public AppRaterDialog {
public:
    Ref<Button> rateButton;
    FIELDS(AppRaterRateDialog, Inherited<BaseDialog>(*this), rateButton)

    std::string AnalyticsName() const override { return "AppRater_stars"; }

private:
    void Prepare() override {
        OnClick(rateButton, [this] {
            Rater().OpenStoreToRateGame();
            Rater().CompleteRate();
            Hide();
        });
    }
};

class AppRaterDialogOpener : public Orvalib::BaseAppModule {
    using Page = AppRaterManager::Page;

    void Prepare() override { untilDestroyed += Rater().DialogEvent.Subscribe(&Open); }

    // The one before it goes second, so that no dialog of the queue slips in between.
    static void Open(Page page, AppRaterTrigger trigger) {
        UI::DialogManager& dialogs = *AppManager::dialogManager;
        const Ref<AppRaterDialog> before = dialogs.FindDialog<AppRaterDialog>();
        if (page == Page::Emotions) dialogs.ShowDialog<AppRaterEmotionsDialog>({trigger}, UI::Above);
        else if (page == Page::Feedback) dialogs.ShowDialog<AppRaterFeedbackDialog>({trigger}, UI::Above);
        else dialogs.ShowDialog<AppRaterRateDialog>({trigger}, UI::Above);
        if (before) before->Hide();
    }
};

}  // namespace

COMPONENT(AppRaterDialogOpener)
DIALOG(AppRaterEmotionsDialog)
DIALOG(AppRaterFeedbackDialog)
DIALOG(AppRaterRateDialog)

}  // namespace App
