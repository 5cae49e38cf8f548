#include "scenarios/actions/MarketActions.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ScopeExit.h"
#include "game/actions/GameEvent.h"
#include "game/player/CurrencyManager.h"
#include "ui/dialogs/DialogManager.h"

namespace App {

void AddCurrencyForProductAction::Execute(GameScenarioContext* context) const {
    const MarketProduct* found = AppManager::purchaseManager->TryGetProduct(product);
    if (!found) return;
    const Price price = found->GetPrice();
    AppManager::currency->AddResources(static_cast<int>(price.value.Truncate()), price.currency, context->ScenarioName,
                                       StorageUpdateReason::tutorial);
}

void MarketTabsFilterChangeAction::Execute(GameScenarioContext* context) const {
    if (remove) {
        context->RemoveMarketTabsFilter();
        AppManager::marketManager->tutorialSettings.reset();
    } else {
        context->SetMarketTabsFilter(filter);
        AppManager::marketManager->tutorialSettings = {.tab = tabId, .focusOnProduct = product};
    }
}

Routine WaitInMarketAction::Execute(GameScenarioContext* context) const {
    MarketTabsFilterChangeAction{tabs, tab, product}.Execute(context);
    const ScopeExit release([market = Ref(AppManager::marketManager), name = context->ScenarioName] {
        if (!market) return;
        market->filters.Remove(name);
        market->tutorialSettings.reset();
    });
    co_await Run(wait, context);
    context->RemoveMarketTabsFilter();
}

Routine RequirePurchaseAction::Execute(GameScenarioContext* context) const {
    return Run(WaitInMarketAction{tab, tab, product, WaitFor(Game::GameEvent::product_bought, product)}, context);
}

bool RequirePurchaseAction::WasMet(const GameScenarioContext& context) const {
    return WaitFor(Game::GameEvent::product_bought, product).WasMet(context);
}

Routine ArrowToEggAction::Execute(GameScenarioContext* context) const {
    co_await NextFrame();
    co_await Run(RequirePurchaseAction{MarketTabId::Eggs, product}, context);
    AppManager::dialogManager->HideAll();
}

}  // namespace App
