#pragma once

#include "app/assets/AssetType.h"
#include "events/EventConfigManager.h"
#include "events/KnownRows.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/data/EntityType.h"
#include "game/data/Price.h"

namespace App {

// A row of "LocationEventShopRewardsCSV".
struct LocationEventShopProductConfig {
    Game::EntityType Entity() const;  // the first that its formula names

    std::string eventId;
    int id = -1;
    std::vector<int> prices;  // one for each time that it can be bought
    std::string dropFormula;
    std::string currency;

    FIELDS(LocationEventShopProductConfig, eventId, id, prices, dropFormula, currency)
};

struct LocationEventShopRewardsState {
    struct EventState {
        OrderedMap<int, int> boughtCount;  // by the number that `products` gives to each
        KnownRows products;

        FIELDS(EventState, boughtCount, UnlessDefault(products))
    };
    OrderedMap<std::string, EventState> boughtCount;

    FIELDS(LocationEventShopRewardsState, boughtCount)
};

// The shop of an island: prizes for its currency, each a few times and dearer each time.
class LocationEventShopRewardsManager : public Orvalib::ModuleWithState<LocationEventShopRewardsState>,
                                        public Orvalib::TablesUser {
public:
    using Product = LocationEventShopProductConfig;

    LocationEventShopRewardsManager() : ModuleWithState("LocationEventShop") {
        UseTables(AssetType::LocationEventShopRewardsCSV, &LocationEventShopRewardsManager::AddTable);
    }

    std::vector<const Product*> GetShopProducts(std::string_view eventId) const;
    const Product* TryGetProductConfig(std::string_view eventId, int id) const;
    const Product* GetCheapestProduct(std::string_view eventId) const;  // none when the shop is bought out

    int GetBoughtCount(const Product& product) const;
    bool IsRewardAvailableForBuy(const Product& product) const;
    Price GetActualPrice(const Product& product) const;  // what is bought out keeps its last one
    bool HaveEnoughCurrency(const Product& product) const;
    bool IsEnoughCurrencyToBuyRewards(std::string_view eventId) const;

    // Does nothing for a product that is sold out or that the player cannot afford.
    void TryBuyReward(const Product& product);
    void IncrementBuyCount(const Product& product);
    void DecrementBuyCount(const Product& product);
    Event<const std::string&, int> PurchaseEvent;  // the event and the product

    int GetProductsBoughtAmount(std::string_view eventId) const;
    int GetProductsTotalAmount(std::string_view eventId) const;
    float GetProgress(std::string_view eventId) const;  // 0 for a shop without products

    void ResetProgress() { Change() = {}; }

    Routine Init() override;

private:
    int NumberOf(const Product& product) const {
        return OfEvent(Saved().boughtCount, product.eventId).products.NumberOf(product.id);
    }
    void AddTable(std::string_view csv, std::string_view asset);

    OrderedMap<std::string, OrderedMap<int, Product>> productConfigsMap;
};

}  // namespace App
