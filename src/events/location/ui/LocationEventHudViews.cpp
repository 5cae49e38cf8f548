// An island event on the HUD: its widget, and the counter and two buttons that the island itself has.
#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/ui/MarketHudView.h"
#include "economy/wallet/CurrencyManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Slider.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/ui/EventViews.h"
#include "game/data/stages/GameStageConfig.h"
#include "game/worlds/GameStageController.h"
#include "ui/currencies/CurrencyStorageView.h"

namespace App {

// How far the shop is bought out. It shines while a prize can be paid for, and says so now and then.
class LocationEventWidgetProgressView : public EventStateView {
public:
    Ref<Slider> slider;
    Ref<SceneObject> shine, enoughTooltip;
    Ref<SceneObject> notVisitedMark;
    FIELDS(LocationEventWidgetProgressView, slider, shine, enoughTooltip, notVisitedMark)

    void OnUpdate() override {
        if (!isEnoughCurrency) return;
        sinceTooltip = std::fmod(sinceTooltip + clocks.gameDelta, TOOLTIP_SHOW_TIME + COOLDOWN_TIME);
        enoughTooltip->SetActive(sinceTooltip < TOOLTIP_SHOW_TIME);
    }

private:
    static constexpr double TOOLTIP_SHOW_TIME = 30, COOLDOWN_TIME = 300;  // seconds

    void Subscribe() override { Refresh(); }

    void UpdateView(LiveEvent& event) override {
        const LocationEventShopRewardsManager& shop = *AppManager::locationEventShopRewardsManager;
        const std::string& id = event.GetId();
        if (!std::exchange(followsCurrency, true)) {
            auto& storage = AppManager::currency->GetStorage(AppManager::locationEventManager->GetEventCurrency(id));
            untilDestroyed += storage.SimpleRead().UpdateEvent.Subscribe([this] { Refresh(); });
        }
        const bool active = event.IsIn(EventStateId::Active);
        slider->SetNormalizedValue(shop.GetProgress(id));
        notVisitedMark->SetActive(active && !AppManager::profile->IsEventLocationWasVisited(id) &&
                                  !AppManager::locationEventManager->CurrentEvent());
        isEnoughCurrency = active && shop.IsEnoughCurrencyToBuyRewards(id);
        shine->SetActive(isEnoughCurrency);
        if (isEnoughCurrency) return;
        enoughTooltip->SetActive(false);
        sinceTooltip = 0;
    }

    bool followsCurrency = false, isEnoughCurrency = false;
    double sinceTooltip = 0;
};

// Counts the currency of whichever island the player is on.
class EventCurrencyStorageView : public UI::CurrencyStorageView {
    void Subscribe() override {
        const auto& island =
            dynamic_cast<const Game::EventLocationConfig&>(*Game::GameStageController::current->StageConfig());
        currency = AppManager::locationEventManager->GetEventCurrency(island.eventId);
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
COMPONENT(EventCurrencyStorageView)
COMPONENT(EventLocationInfoHud)
COMPONENT(EventLocationMarketHudView)

}  // namespace App
