#include "app/localization/TimeFormat.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "game/stage/GameStageController.h"
#include "ui/dialogs/DelayedDialogManager.h"
#include "ui/dialogs/Dialog.h"
#include "ui/elements/Binder.h"
#include "ui/features/UiEntityView.h"

using Orvalib::Loc;

namespace App {

// Hands over what a subscription owes. However it is closed, it pays.
class SubscriptionRewardDialog : public UI::Dialog<std::shared_ptr<SubscriptionClaim>> {
public:
    Ref<UI::UiCompositeView<SubscriptionClaim>> compositeView;
    Ref<Button> claimButton;
    FIELDS(SubscriptionRewardDialog, Inherited<BaseDialog>(*this), compositeView, claimButton)

private:
    void OnSetData() override { compositeView->SetData(data); }
    void Prepare() override {
        OnClick(claimButton, [this] { Hide(); });
    }
    void OnHiding() override { AppManager::subscriptions->ClaimReward(*data); }
};

namespace {

template <bool isLast>
std::shared_ptr<SubscriptionClaim> SampleClaim() {
    SubscriptionClaim claim{"gem_calendar", SubscriptionsManager::GetAggregatedReward({"gem_calendar_day"}), isLast};
    claim.isClaimed = true;
    return std::make_shared<SubscriptionClaim>(claim);
}

}  // namespace

DIALOG(SubscriptionRewardDialog, SampleClaim<false>)
DIALOG_SAMPLE(SubscriptionRewardDialog, last, SampleClaim<true>)

COMPOSITE(SubscriptionRewardDialogCompositeView, SubscriptionClaim)

class SubscriptionRewardView : public UI::UiViewWithData<SubscriptionClaim> {
public:
    Ref<SceneObject> gemsView, entityPreview;
    Ref<Label> gemsAmountText;
    Ref<UI::UiEntityView> entityContainer;
    FIELDS(SubscriptionRewardView, gemsView, entityPreview, gemsAmountText, entityContainer)

private:
    void OnSetData(SubscriptionClaim& claim) override {
        const AggregatedReward& reward = claim.aggregatedReward;
        const Game::EntityTypeList things = reward.entities.ToPlainList();
        entityPreview->SetActive(!things.empty());
        if (!things.empty()) entityContainer->SetEntity(things.front());
        gemsView->SetActive(reward.Gems() > 0);
        gemsAmountText->SetText(fmt::format("+{}<sprite name=\"Gem\">", reward.Gems()));
    }
};
COMPONENT(SubscriptionRewardView)

BINDER(SubscriptionRewardFooterTextView, [](Label& footerText, const SubscriptionClaim& claim) {
    if (claim.isLastReward) return footerText.SetText(Loc::Str("dialog_subscription_final_claim_text"));
    const SubscriptionsManager& subscriptions = *AppManager::subscriptions;
    const int gems = subscriptions.GetAggregatedRewardLeft(claim.subscriptionName).Gems();
    const int days = subscriptions.GetDaysLeft(claim.subscriptionName);
    footerText.SetText(Loc::Str("shop_subscription_back_activated_days_left", gems, days) + '\n' +
                       Loc::Str("dialog_subscription_claim_text", TimeFormat::ClockTime(subscriptions.NextDay())));
})

// Opens the dialog for each claim. It is a component of the start scene.
class SubscriptionDialogOpener : public Component {
    void OnStart() override {
        untilDestroyed += AppManager::subscriptions->ClaimEvent.Subscribe(
            [this](const auto& claim) { StartRoutine(ShowWhenQuiet(claim)); });
        untilDestroyed += Game::GameStageController::WorldExitEvent.Subscribe([this](auto&) { StopRoutines(); });
    }
    // A new day may begin while the player is dragging something.
    static Routine ShowWhenQuiet(std::shared_ptr<SubscriptionClaim> claim) {
        while (!AppManager::delayedDialogs->IsQuiet()) co_await NextFrame();
        AppManager::dialogManager->ShowDialog<SubscriptionRewardDialog>(claim, UI::Queued);
    }
};
COMPONENT(SubscriptionDialogOpener)

}  // namespace App
