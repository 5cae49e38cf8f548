#pragma once

#include "framework/utils/DateTimeText.h"
#include "game/data/EntityLists.h"

namespace App {

// One thing that a sale offers.
struct SaleProduct {
    std::string actualProductId;             // the catalogue product that is bought
    std::string originalProductId;           // the one whose price is crossed out; may be empty
    Game::EntitiesListDescription entities;  // what the purchase gives
    int discount = 0;                        // percent

    FIELDS(SaleProduct, actualProductId, originalProductId, entities, discount)
};
using SaleProducts = std::vector<SaleProduct>;

// What the player was shown when they pressed a buy button. It is saved until the store answers, which may be in a
// later run, when the sale offers something else.
struct SaleOrder {
    SaleProduct product;
    Game::EntityType targetEntityType;

    FIELDS(SaleOrder, product, targetEntityType)
};

// What is saved of one sale.
struct SaleState {
    Orvalib::UtcDateTime lastDay;  // the local date of the last activation
    int lastDayCount = 0;
    int totalCount = 0;
    int skippingCount = 0;  // chances to start that it still lets pass
    int trigger = 0;        // the index of the trigger's current condition
    UnixMoment startTime, endTime;
    UnixMoment intendedEndTime;  // while the clock shows a time before the activation
    bool isActive = false;
    bool isPurchased = false;  // a disposable sale was bought, and never plays again
    SaleProducts products;     // of the current or the last activation
    std::vector<SaleOrder> orders;
    int version = 1;

    // Older saves hold a single product in these. Loading moves it into `products`.
    int discount = 0;
    std::optional<Game::EntitiesListDescription> entities;
    std::string actualProduct, originalProduct;

    // Only the dew bundle uses these.
    int ignoreCount = 0;  // offers that ran out since the last purchase
    std::string selectedProductBundle;
    int currentCost = 0;  // an index into the bundle's costs

    // Only the keeper upgrade uses these.
    Game::EntityType targetEntityType;
    OrderedSet<Game::EntityChainId> entityChainCache;  // the chains of all keepers that were ever chosen

    // Only the sale of the island's chests uses this.
    ServerMoment nextFreeProductTime;

    FIELDS(SaleState, lastDay, lastDayCount, totalCount, ignoreCount, skippingCount, NullIfEmpty(selectedProductBundle),
           currentCost, trigger, startTime, endTime, isActive, isPurchased, discount, entities,
           NullIfEmpty(actualProduct), NullIfEmpty(originalProduct), products, version, targetEntityType,
           entityChainCache, nextFreeProductTime, UnlessDefault(orders), UnlessDefault(intendedEndTime))
};

// The slot "sales".
struct SalesState {
    OrderedMap<std::string, SaleState> sales;
    OrderedMap<std::string, int> bundleCounters;  // how often each bundle was shown

    FIELDS(SalesState, sales, bundleCounters)
};

}  // namespace App
