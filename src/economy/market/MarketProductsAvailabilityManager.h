#pragma once

#include "engine/data/Types.h"
#include "framework/assets/Assets.h"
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
                                          public Orvalib::IAssetsUser {
public:
    MarketProductsAvailabilityManager() : ModuleWithState("marketProductsAvailability") {}

    bool IsProductAvailable(std::string_view productId) const;
    void SetProductAvailable(std::string_view productId, bool value);
    const OrderedMap<std::string, MarketProductAvailabilityCondition>& GetConditions() const { return conditions; }

    // Throws DataError, and changes nothing, when the table names a product twice.
    void AddTable(std::string_view csv, std::string_view asset);

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;

private:
    OrderedMap<std::string, MarketProductAvailabilityCondition> conditions;
};

}  // namespace App
