// An island event on the HUD: its widget, and the counter and two buttons that the island itself has.
#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/ui/MarketHudView.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Slider.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/ui/EventDialog.h"
#include "events/ui/EventViews.h"
#include "game/designs/GameStageConfig.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/features/PriceView.h"

namespace App {

// How far the shop is bought out, and a mark until the player has been on the island.
class LocationEventWidgetProgressView : public EventStateView {
public:
    Ref<Slider> slider;
    Ref<SceneObject> notVisitedMark;
    FIELDS(LocationEventWidgetProgressView, slider, notVisitedMark)

private:
    void Subscribe() override { Refresh(); }

    void UpdateView(LiveEvent& event) override {
        const std::string& id = event.GetId();
        slider->SetNormalizedValue(AppManager::locationEventShopRewardsManager->GetProgress(id));
        notVisitedMark->SetActive(event.IsIn(EventStateId::Active) &&
                                  !AppManager::profile->IsEventLocationWasVisited(id) &&
                                  !AppManager::locationEventManager->CurrentEvent());
    }
};

// While a prize can be paid for, the widget shines and a tooltip says so now and then. The tooltip comes at once when
// the amount changes, and rests when the player has looked at the prizes.
class CurrencyEnoughWarningView : public EventStateView {
public:
    Ref<SceneObject> shine, tooltip;
    FIELDS(CurrencyEnoughWarningView, shine, tooltip)

    void OnUpdate() override {
        if (isEnoughCurrency) SetCycleTime(cycleTime + clocks.gameDelta);
    }

private:
    static constexpr double TOOLTIP_SHOW_TIME = 30, COOLDOWN_TIME = 300;  // seconds

    void Subscribe() override {
        if (pauseTime) SetCycleTime(cycleTime + (clocks.engine - *pauseTime));
    }
    void Unsubscribe() override { pauseTime = clocks.engine; }

    void UpdateView(LiveEvent& event) override {
        if (!std::exchange(isFollowing, true)) Follow(event);
        isEnoughCurrency = event.IsIn(EventStateId::Active) &&
                           AppManager::locationEventShopRewardsManager->IsEnoughCurrencyToBuyRewards(event.GetId());
        shine->SetActive(isEnoughCurrency);
        SetCycleTime(cycleTime);
    }

    void Follow(const LiveEvent& event) {
        auto& purse =
            AppManager::currency->GetStorage(AppManager::locationEventManager->GetEventCurrency(event.GetId()));
        untilDestroyed += purse.SimpleRead().UpdateEvent.Subscribe([this] {
            if (IsActiveInTree()) cycleTime = 0;
            Refresh();
        });
        untilDestroyed +=
            AppManager::locationEventShopRewardsManager->PurchaseEvent.Subscribe([this](auto&&...) { Refresh(); });
        const auto rest = [this](UI::BaseDialog& dialog) {
            const auto* ofEvent = dynamic_cast<EventDialog*>(&dialog);
            if (!ofEvent || ofEvent->type != EventDialogType::Main) return;
            pauseTime.reset();
            SetCycleTime(TOOLTIP_SHOW_TIME);
        };
        untilDestroyed += UI::DialogManager::DialogShownEvent.Subscribe(rest);
        untilDestroyed += UI::DialogManager::DialogHiddenEvent.Subscribe(rest);
    }

    void SetCycleTime(double seconds) {
        cycleTime = seconds < TOOLTIP_SHOW_TIME + COOLDOWN_TIME ? seconds : 0;
        tooltip->SetActive(isEnoughCurrency && cycleTime < TOOLTIP_SHOW_TIME);
    }

    bool isFollowing = false, isEnoughCurrency = false;
    double cycleTime = 0;                   // since the tooltip last came up
    std::optional<EngineMoment> pauseTime;  // when the HUD went away
};

// Counts the currency of whichever island the player is on.
class EventCurrencyStorageView : public UI::CurrencyStorageView {
    void Subscribe() override {
        const auto& island =
            dynamic_cast<const Game::EventLocationConfig&>(*Game::GameStageController::current->StageConfig());
        currency = AppManager::locationEventManager->GetEventCurrency(island.eventId);
        Ref(currencyIcon->Object().Get<Image>())->sprite = UI::CurrencyIcon::Of(currency);
        CurrencyStorageView::Subscribe();
    }
};

class EventLocationInfoHud : public UI::BaseHudView {
public:
    Ref<Button> button;
    FIELDS(EventLocationInfoHud, button)

    UI::HudViewId Id() const override { return UI::HudViewId::EventLocationInfo; }

private:
    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([] {
            if (LiveEvent* event = AppManager::locationEventManager->CurrentEvent())
                event->ShowDialog(EventDialogType::LocationInfo);
        });
    }
};

class EventLocationMarketHudView : public MarketHudViewBase {
    UI::HudViewId Id() const override { return UI::HudViewId::EventLocationMarket; }
    void ShowMarket() override {
        AppManager::marketManager->ShowMarket(
            {MarketTabId::EventLocation | MarketTabId::Gems, MarketTabId::EventLocation});
    }
};

COMPONENT(LocationEventWidgetProgressView)
COMPONENT(CurrencyEnoughWarningView)
COMPONENT(EventCurrencyStorageView)
COMPONENT(EventLocationInfoHud)
COMPONENT(EventLocationMarketHudView)

}  // namespace App
