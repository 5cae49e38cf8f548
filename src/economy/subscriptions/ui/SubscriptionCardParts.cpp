// The parts of a subscription's card in the market.

#include "app/AppManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/market/ui/ProductCardView.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/elements/Binder.h"

using Orvalib::Loc;

namespace App {
namespace {

const SubscriptionsManager& Subscribed() { return *AppManager::subscriptions; }

// Those of the days that are left, and before the purchase also what it pays at once.
int GemsToCome(const std::string& product) {
    const int gems = Subscribed().GetAggregatedRewardLeft(product).Gems();
    const SubscriptionConfig* config = Subscribed().TryGetSubscriptionConfig(product);
    if (!config || Subscribed().IsSubscriptionActive(product)) return gems;
    return gems + SubscriptionsManager::GetAggregatedReward({config->instantFirstReward}).Gems();
}

}  // namespace

// The tab of gems has one card with two faces.
class SubscriptionGemProductSelector : public UI::UiViewWithData<MarketProduct> {
public:
    Ref<SceneObject> subscriptionCardTransform, gemCardTransform;
    FIELDS(SubscriptionGemProductSelector, subscriptionCardTransform, gemCardTransform)

private:
    void OnSetData(MarketProduct& product) override {
        subscriptionCardTransform->SetActive(product.isSubscription);
        gemCardTransform->SetActive(!product.isSubscription);
    }
};
COMPONENT(SubscriptionGemProductSelector)

// Turns the card over and back.
class SubscriptionInfoButton : public UI::UiElementFeature {
public:
    Ref<Button> infoButton;
    Ref<Animator> cardAnimator;
    FIELDS(SubscriptionInfoButton, infoButton, cardAnimator)

private:
    void Subscribe() override {
        isFront = true;
        whileEnabled += infoButton->ClickEvent.Subscribe([this] {
            isFront = !isFront;
            cardAnimator->SetBool("IsFront", isFront);
            cardAnimator->SetTrigger("Turn");
        });
    }

    bool isFront = true;
};
COMPONENT(SubscriptionInfoButton)

BINDER(SubscriptionProductDaysLeftView, [](Label& label, const MarketProduct& product) {
    label.SetText(Loc::Str("shop_subscription_front_activated_days_left", Subscribed().GetDaysLeft(product.Id())));
})

BINDER(SubscriptionRuleView, [](Label& label, const MarketProduct& product) {
    label.SetText(Loc::Str("shop_subscription_rule", GemsToCome(product.Id()),
                           TimeFormat::ClockTime(SubscriptionsManager::NextDay())));
})

BINDER(SubscriptionProductGemCountView, [](Label& label, const MarketProduct& product) {
    const bool active = Subscribed().IsSubscriptionActive(product.Id());
    label.SetText(Loc::Str(active ? "shop_subscription_back_activated_days_left" : "shop_subscription_back_conditions",
                           GemsToCome(product.Id()), Subscribed().GetDaysLeft(product.Id())));
})

class SubscriptionProductStatusView : public UI::UiViewWithData<MarketProduct> {
public:
    Ref<SceneObject> buyButtonView, activatedStatusView;
    FIELDS(SubscriptionProductStatusView, buyButtonView, activatedStatusView)

private:
    void OnSetData(MarketProduct& product) override {
        const bool active = Subscribed().IsSubscriptionActive(product.Id());
        activatedStatusView->SetActive(active);
        buyButtonView->SetActive(!active);
    }
};
COMPONENT(SubscriptionProductStatusView)

// The things of the last day. Without any, their heading is hidden too.
class SubscriptionFinalRewardsView : public UI::UiViewWithData<MarketProduct> {
public:
    Ref<SceneObject> section, list;
    FIELDS(SubscriptionFinalRewardsView, section, list)

private:
    void OnSetData(MarketProduct& product) override {
        const SubscriptionConfig* config = Subscribed().TryGetSubscriptionConfig(product.Id());
        const MarketProduct* endReward =
            config ? AppManager::purchaseManager->TryGetProduct(config->endReward) : nullptr;
        section->SetActive(endReward && !endReward->entities.IsEmpty());
        if (endReward) FillBonuses(*list, endReward->entities);
    }
};
COMPONENT(SubscriptionFinalRewardsView)

// Counts down to the next day's gems.
class SubscriptionTimerView : public UI::UiElementFeature {
public:
    Ref<Label> timeLabel;
    FIELDS(SubscriptionTimerView, timeLabel)

private:
    void Subscribe() override { StartRoutine(Tick()); }
    Routine Tick() {
        while (true) {
            timeLabel->SetText(
                TimeFormat::TimeDeltaEvents(SubscriptionsManager::NextDay() - Orvalib::TimeTools::Now()));
            co_await Seconds(1);
        }
    }
};
COMPONENT(SubscriptionTimerView)

}  // namespace App
