// The prizes of an island: the shop's cards, and the bar with the rewards for buying it out.
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Slider.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventProgressRewardsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/ui/EventDialog.h"
#include "events/ui/EventViews.h"
#include "game/data/formulas/DropFormula.h"
#include "game/player/CurrencyManager.h"
#include "game/views/sound/SoundManager.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/elements/ListScroller.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"
#include "ui/tooltips/DynamicTooltip.h"

namespace App {
namespace {

using Prize = LocationEventShopProductConfig;
using ProgressReward = LocationEventProgressRewardConfig;

LocationEventShopRewardsManager& Shop() { return *AppManager::locationEventShopRewardsManager; }
LocationEventProgressRewardsManager& ProgressRewards() { return *AppManager::locationEventProgressRewardsManager; }

}  // namespace

struct LocationEventRewardsListScroller : UI::ListScroller<const Prize*> {};

class LocationEventProgressDialog : public EventDialog {
public:
    Ref<LocationEventRewardsListScroller> scroller;
    Ref<Slider> slider;
    Ref<SceneObject> rewardsContainer;
    Ref<UI::NameAndDescriptionTooltip> tooltip;
    Ref<ClipPlayer> counterShake;
    FIELDS(LocationEventProgressDialog, Inherited<EventDialog>(*this), scroller, slider, rewardsContainer, tooltip,
           counterShake)

    static LocationEventProgressDialog& Shown() {
        return *Ref(AppManager::dialogManager->FindDialog<LocationEventProgressDialog>());
    }

private:
    void Prepare() override {
        EventDialog::Prepare();
        UI::FillList(*rewardsContainer, ProgressRewards().GetProgressRewardConfigs(EventId()));
        slider->SetNormalizedValue(Shop().GetProgress(EventId()));
        UpdateShop();
        const Prize* cheapest = Shop().GetCheapestProduct(EventId());
        scroller->ScrollTo(std::max(scroller->FindItem([=](const Prize* each) { return each == cheapest; }), 0), false);
        const auto update = [this](auto&&...) {
            UpdateDialog();
            UpdateShop();
        };
        auto& purse = AppManager::currency->GetStorage(AppManager::locationEventManager->GetEventCurrency(EventId()));
        whileShown += purse.SimpleRead().UpdateEvent.Subscribe(update);
        whileShown += Shop().PurchaseEvent.Subscribe(update);
    }

    void UpdateShop() const {
        scroller->SetData(Shop().GetShopProducts(EventId()), UI::ListUpdateMethod::Additive);
        Tween::KillAll(*slider);
        Tween::Value(*slider, slider->NormalizedValue(), Shop().GetProgress(EventId()), 0.4f,
                     [this](float share) { slider->SetNormalizedValue(share); });
    }
};

// A card of the shop. What can be paid for has the golden sky.
class LocationEventRewardView : public UI::UiCompositeView<Prize> {
public:
    Ref<UI::UiEntityView> entityView, purchaseEffect;
    Ref<Label> boughtCount;
    Ref<Button> buyButton, tooltipButton, tooDear;
    Ref<SceneObject> affordable, complete;
    std::vector<Ref<UI::PriceView>> priceViews;
    FIELDS(LocationEventRewardView, entityView, purchaseEffect, boughtCount, buyButton, tooltipButton, affordable,
           tooDear, complete, priceViews)

private:
    void Subscribe() override {
        whileEnabled += buyButton->ClickEvent.Subscribe([this] { Buy(*Data()); });
        whileEnabled += tooltipButton->ClickEvent.Subscribe([this] {
            LocationEventProgressDialog::Shown().tooltip->Explain(Data()->Entity(), tooltipButton->Object());
        });
        whileEnabled += tooDear->ClickEvent.Subscribe([this] {
            Ref(tooDear->Object().Get<ClipPlayer>())->Play();
            LocationEventProgressDialog::Shown().counterShake->Play();
        });
    }
    void Unsubscribe() override { purchaseEffect->Clear(); }

    void OnSetData(Prize& prize) override {
        const bool available = Shop().IsRewardAvailableForBuy(prize), enough = Shop().HaveEnoughCurrency(prize);
        Object().name = fmt::format("prize{}", prize.id);
        entityView->SetEntity(prize.Entity());
        boughtCount->SetText(fmt::format("{}/{}", Shop().GetBoughtCount(prize), prize.prices.size()));
        affordable->SetActive(available && enough);
        buyButton->Object().SetActive(available && enough);
        tooDear->Object().SetActive(available && !enough);
        complete->SetActive(!available);
        for (const Ref<UI::PriceView>& view : priceViews) view->SetPrice(Shop().GetActualPrice(prize));
    }

    void Buy(const Prize& prize) {
        const int before = Shop().GetBoughtCount(prize);
        Shop().TryBuyReward(prize);
        if (Shop().GetBoughtCount(prize) == before) return;
        purchaseEffect->SetEntity(prize.Entity());
        Ref(purchaseEffect->Object().Get<ClipPlayer>())->Play();
        Game::SoundManager::playSfx(Game::Sfx::ui_collected_reward);
    }
};

// Stands on the bar at its share of the shop.
class LocationEventProgressRewardView : public UI::UiCompositeView<ProgressReward> {
public:
    Ref<UI::UiEntityView> entityView;
    Ref<Label> count;
    Ref<SceneObject> claimed;
    Ref<ClipPlayer> jump;
    FIELDS(LocationEventProgressRewardView, entityView, count, claimed, jump)

private:
    void Subscribe() override {
        whileEnabled += ProgressRewards().RewardClaimEvent.Subscribe([this](const ProgressReward& reward) {
            if (!Data() || reward.eventId != Data()->eventId || reward.id != Data()->id) return;
            Refresh();
            jump->Play();
            Game::SoundManager::playSfx(Game::Sfx::ui_quest_complete);
        });
    }
    void OnSetData(ProgressReward& reward) override {
        const Vector2 place(reward.progress, 0.5f);
        Rectangle().anchors = {place, place};
        ShowGift(Game::DropFormula::TryCreate(reward.dropFormula), *entityView, *count);
        const bool isClaimed = ProgressRewards().IsProgressRewardClaimed(reward);
        claimed->SetActive(isClaimed);
        count->Object().SetActive(!isClaimed);
    }
};

BINDER(LocationEventPrizesHint,
       [](SceneObject& hint, const LiveEvent& event) { hint.SetActive(Shop().GetCheapestProduct(event.GetId())); })
COMPONENT(LocationEventRewardsListScroller)
COMPONENT(LocationEventProgressDialog)
COMPONENT(LocationEventRewardView)
COMPONENT(LocationEventProgressRewardView)

}  // namespace App
