#pragma once

#include "scenarios/actions/WaitingActions.h"

// Steps that steer the purse and the market.
namespace App {

class MarketProduct;

bool CanPayFor(const MarketProduct& product);

// Gives the player the price of this product.
struct AddCurrencyForProductAction {
    std::string product;
    FIELDS(AddCurrencyForProductAction, product)
    void Execute(GameScenarioContext* context) const;
};

// While it is locked, a price that the purse lacks cannot be made up with gems.
struct ConvertPriceToGemsLockerAction {
    bool locked = false;
    FIELDS(ConvertPriceToGemsLockerAction, locked)
    void Execute(GameScenarioContext* context) const { context->SetConvertPriceToGemsLock(locked); }
};

// The tabs that the market has, the one on which it opens, and the only product that can be bought. The last two
// outlive the scenario, until another such step replaces or removes them.
struct MarketTabsFilterChangeAction {
    MarketTabId filter = MarketTabId::None, tabId = MarketTabId::None;
    std::string product;
    bool remove = false;
    FIELDS(MarketTabsFilterChangeAction, filter, tabId, product, remove)
    void Execute(GameScenarioContext* context) const;
};

// Waits while the market has only these tabs. They all come back with the end of the wait, also when the garden is left
// in the middle, for the markets of other stages have other tabs.
struct WaitInMarketAction {
    MarketTabId tabs = MarketTabId::None, tab = MarketTabId::None;
    std::string product;
    WaitForAction wait;
    FIELDS(WaitInMarketAction, tabs, tab, product, wait)
    Routine Execute(GameScenarioContext* context) const;
};

// The market offers nothing but this product, until it is bought. Whatever the tables say, nobody is kept waiting: who
// cannot pay the price gets it for nothing, and the step ends at once if the market does not sell it now.
struct RequirePurchaseAction {
    MarketTabId tab = MarketTabId::None;
    std::string product;
    FIELDS(RequirePurchaseAction, tab, product)
    Routine Execute(GameScenarioContext* context) const;

    bool WasMet(const GameScenarioContext& context) const;  // before the game was ended
};

// The same for an egg, and then the market closes.
struct ArrowToEggAction {
    std::string product = "keeper_1_gold";
    FIELDS(ArrowToEggAction, product)
    Routine Execute(GameScenarioContext* context) const;
};

}  // namespace App
