/*
 * Gives currency and narrows the market for scenario steps. Limits reach the market as the tab
 * filter in the scenario context and as tutorial settings, which a step either leaves in place or
 * holds for the length of a wait. The forced purchase races such a wait against a routine that
 * waives the price, and the egg step builds on that purchase.
 */
#include "scenarios/actions/MarketActions.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/ProductsTabModule.h"
#include "economy/market/Tools.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/collections/ListExtender.h"
#include "game/actions/GameEvent.h"
#include "game/player/CurrencyManager.h"
#include "ui/dialogs/DialogManager.h"

namespace App {
namespace {

// Whether the player finds it on this tab, and needs only its price.
bool IsOnSale(MarketProduct& product, MarketTabId tab) {
    // Modules of another kind fail the cast and are passed over. The product is matched by its
    // address.
    const auto sellsIt = [&](const BaseTabModule* module) {
        const auto* products = dynamic_cast<const ProductsTabModule*>(module);
        return products && HasFlag(tab, module->id) && Orvalib::Contains(products->Products(), &product);
    };
    return std::ranges::any_of(AppManager::marketManager->GetTabModules(), sellsIt) && Tools::EnoughQuests(product) &&
           product.IsRefillableInStock();
}

// The product is free for as long as the purse cannot pay for it.
Routine HelpOut(MarketProduct* product) {
    // The loop has no end of its own: the race in RequirePurchaseAction ends it, and the held
    // value goes with the routine.
    const Contribution help = product->free.Hold(false, product);
    for (;; co_await NextFrame()) product->free.SetValue(!CanPayFor(*product), product);
}

}  // namespace

bool CanPayFor(const MarketProduct& product) {
    const Price& price = product.GetPrice();
    // A purse without a storage for this currency counts as unable to pay.
    return AppManager::currency->HasStorage(price.currency) && AppManager::currency->IsEnoughCurrency(price);
}

void AddCurrencyForProductAction::Execute(GameScenarioContext* context) const {
    const MarketProduct* found = AppManager::purchaseManager->TryGetProduct(product);
    if (!found) return;
    // The fraction is dropped below: a price of 9.9 adds 9, whatever the purse already holds.
    const Price price = found->GetPrice();
    AppManager::currency->AddResources(static_cast<int>(price.value.Truncate()), price.currency, context->ScenarioName,
                                       StorageUpdateReason::tutorial);
}

void MarketTabsFilterChangeAction::Execute(GameScenarioContext* context) const {
    MarketManager& market = *AppManager::marketManager;
    if (remove) {
        context->RemoveMarketTabsFilter();
        // The market is the key here and in Set, so a later step of this kind finds the same
        // entry.
        market.tutorialSettings.Remove(&market);
    } else {
        context->SetMarketTabsFilter(filter);
        market.tutorialSettings.Set(&market, MarketSettings{.tab = tabId, .focusOnProduct = product});
    }
}

Routine WaitInMarketAction::Execute(GameScenarioContext* context) const {
    MarketManager& market = *AppManager::marketManager;
    context->SetMarketTabsFilter(tabs);
    // Both contributions end with this routine, even when it is destroyed before its last line.
    const Contribution filter(&market.filters, context);
    const Contribution settings =
        market.tutorialSettings.Hold(context, MarketSettings{.tab = tab, .focusOnProduct = product});
    co_await Run(wait, context);
    context->RemoveMarketTabsFilter();
}

Routine RequirePurchaseAction::Execute(GameScenarioContext* context) const {
    MarketProduct* found = AppManager::purchaseManager->TryGetProduct(product);
    // Leaves before anything is narrowed, since a wait for a product that is not on sale could not
    // end.
    if (!found || !IsOnSale(*found, tab)) co_return;
    const WaitInMarketAction purchase{tab, tab, product, WaitFor(Game::GameEvent::product_bought, product)};
    co_await FirstOf(Run(purchase, context), HelpOut(found));
}

bool RequirePurchaseAction::WasMet(const GameScenarioContext& context) const {
    // Must name the same event and product as Execute, because the saved count is looked up by
    // them.
    return WaitFor(Game::GameEvent::product_bought, product).WasMet(context);
}

Routine ArrowToEggAction::Execute(GameScenarioContext* context) const {
    co_await NextFrame();
    co_await Run(RequirePurchaseAction{MarketTabId::Eggs, product}, context);
    AppManager::dialogManager->HideAll();
}

}  // namespace App
