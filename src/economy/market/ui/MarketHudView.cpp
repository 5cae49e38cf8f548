#include "economy/market/ui/MarketHudView.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Image.h"
#include "game/core/GameManager.h"
#include "scenarios/GameScenarioController.h"

namespace App {

// The market button of a time level.
class LevelMarketHudView : public MarketHudViewBase {
    UI::HudViewId Id() const override { return UI::HudViewId::LevelMarket; }
    void ShowMarket() override {
        AppManager::marketManager->ShowMarket({MarketTabId::Gems | MarketTabId::TimeLevel, MarketTabId::TimeLevel});
    }
};

namespace {

// The picture in an arrow that leads to the market: what the lesson has the player buy there.
class LessonProductIcon : public Component {
public:
    void OnUpdate() override {
        const std::optional<MarketSettings>& lesson = AppManager::marketManager->tutorialSettings.Composed();
        const MarketProduct* product =
            lesson ? AppManager::purchaseManager->TryGetProduct(lesson->focusOnProduct) : nullptr;
        if (product) Object().Get<Image>()->sprite = Sprite(Symbol(product->PreviewEntityType().ToString()));
    }
};

COMPONENT(LessonProductIcon)

}  // namespace

COMPONENT(MarketHudView)
COMPONENT(LevelMarketHudView)

void MarketHudViewBase::Subscribe() {
    whileEnabled += button->ClickEvent.Subscribe([this] { ShowMarket(); });
}

// The light on the button promises the daily gift, so the button leads there while one waits.
void MarketHudView::ShowMarket() {
    MarketManager& market = *AppManager::marketManager;
    const auto hasGift = [](const BaseTabModule* module) {
        return module->id == MarketTabId::Daily && module->notifier.NotificationAlert();
    };
    if (!market.tutorialSettings.Composed() && std::ranges::any_of(market.GetTabModules(), hasGift))
        market.ShowMarket({.tab = MarketTabId::Daily});
    else market.ShowMarket();
}

void MarketHudView::Subscribe() {
    whileEnabled += Game::GameManager::current->gameScenarioController->SubscribeFlag(
        WorldFlag::HardcodeMarketTooltip, [this](bool value) { OnHardcodeTooltipUpdate(value); });
    MarketHudViewBase::Subscribe();
    whileEnabled += AppManager::marketManager->filters.ChangedEvent.Subscribe([this](auto) { FollowShownTabs(); });
    FollowShownTabs();
}

// A tab that a lesson hides calls nobody.
void MarketHudView::FollowShownTabs() {
    Unsubscribe();
    for (BaseTabModule* module : AppManager::marketManager->GetTabModules()) {
        if (!HasFlag(AppManager::marketManager->filters.Composed(), module->id)) continue;
        notification->SetProvider(&module->notifier);
        if (module->id == MarketTabId::Daily) highlightNotification->SetProvider(&module->notifier);
    }
}

void MarketHudView::Unsubscribe() {
    notification->ClearProviders();
    highlightNotification->ClearProviders();
}

void MarketHudView::OnHardcodeTooltipUpdate(bool value) {
    if (value) Effect().ShowTooltip({"Keeper_1_0"}, this);
    else Effect().HideTooltip(this);
}

}  // namespace App
