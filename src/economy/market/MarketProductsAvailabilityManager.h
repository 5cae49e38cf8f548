#pragma once

#include "app/assets/AssetType.h"
#include "engine/data/Types.h"
#include "framework/persistence/ModuleWithState.h"

namespace App {

// A row of `availability` in content/tables/market.yaml: what the player must have done in the garden before the market
// shows a product.
struct MarketProductAvailabilityCondition {
    std::string productId, action, filter;
    int count = 1;

    FIELDS(MarketProductAvailabilityCondition, productId, action, filter, count)
};

struct MarketProductsAvailability {
    OrderedMap<std::string, bool> availabilityMap;
    FIELDS(MarketProductsAvailability, availabilityMap)
};

// Knows which products the market may show. One without a condition is always available, any other for good once its
// condition has been met. MarketProductsAvailabilityController does the counting.
class MarketProductsAvailabilityManager : public Orvalib::ModuleWithState<MarketProductsAvailability>,
                                          public Orvalib::TablesUser {
public:
    MarketProductsAvailabilityManager() : ModuleWithState("marketProductsAvailability") {
        UseTables(AssetType::MarketProductsAvailabilityConfig, &MarketProductsAvailabilityManager::AddTable);
    }

    bool IsProductAvailable(std::string_view productId) const;
    void SetProductAvailable(std::string_view productId, bool value);
    const OrderedMap<std::string, MarketProductAvailabilityCondition>& GetConditions() const { return conditions; }

    // Throws DataError, and changes nothing, when the table names a product twice.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, MarketProductAvailabilityCondition> conditions;
};

}  // namespace App
