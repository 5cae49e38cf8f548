#pragma once

#include <memory>
#include <optional>

#include "framework/utils/SmartFlag.h"
#include "game/data/EntityLists.h"
#include "game/data/Product.h"

namespace Orvalib {
struct Transaction;
}

namespace App {

// The clock of a limited stock. Its times are seconds since 1970 on the player's wall clock.
struct Refillable {
    static std::int64_t Now();

    std::int64_t ElapsedFromStartTimeSecondsLocal() const { return Now() - startTime; }
    std::int64_t NextPeriodNumber() const;
    // In the very second in which a period begins, the next refill is now.
    std::int64_t NextRefillTime() const { return startTime + NextPeriodNumber() * period; }
    std::int64_t LastRefillTime() const { return NextRefillTime() - period; }
    std::int64_t NextRefillTimeRemaining() const { return NextRefillTime() - Now(); }
    std::int64_t PeriodStart() const;  // of the running period, also in its first second

    std::int64_t startTime = 0;
    int period = 0;
    int maxQuantity = 0;  // 0: the stock is not limited
};

struct ProductRefillableState {
    std::int64_t lastRefillTime = 0;  // the start of the period of the last purchase
    int actualQuantity = 0;

    FIELDS(ProductRefillableState, lastRefillTime, actualQuantity)
    bool operator==(const ProductRefillableState&) const = default;
};

// How the catalogue and the stores know a product.
struct BaseProduct {
    // The product's id in the store of this build's platform; empty when it is not sold there.
    const std::string& StoreId() const;

    std::string inGameId;
    std::string loc;  // the key of its name
    std::string googlePlayId, appStoreId;

    FIELDS(BaseProduct, inGameId, UnlessDefault(loc), UnlessDefault(googlePlayId), UnlessDefault(appStoreId))
};

// Whether the content has all of these things.
bool IsKnown(const Game::EntitiesListDescription& things);

// What a product brings, and for how much. It is saved with all that is sold for real money and not handed over yet, so
// that it comes as it was sold, whatever the tables say by then.
struct ProductGoods : BaseProduct {
    Game::ResourcesPack resources;
    Game::EntitiesListDescription entities;
    std::vector<std::string> territories;  // names of mists
    std::string battlePassPremium;         // the id of the festival whose premium track it opens
    bool isSubscription = false;

    std::string keeperNameLocKey;  // names the first keeper among its things
    bool inOrb = false;
    Game::EntityType orbType;     // none: that of starter packs
    bool isLevelProduct = false;  // its things arrive at once also outside the garden

    Price price;        // what is asked now
    Price configPrice;  // offers cross it out

    FIELDS(ProductGoods, Inherited<BaseProduct>(*this), UnlessDefault(resources), UnlessDefault(entities),
           UnlessDefault(territories), UnlessDefault(battlePassPremium), UnlessDefault(isSubscription),
           UnlessDefault(keeperNameLocKey), UnlessDefault(inOrb), UnlessDefault(orbType), UnlessDefault(isLevelProduct),
           UnlessDefault(price), UnlessDefault(configPrice))
};

// What a subscription pays: at once, for each day on which the player comes, and on the last day.
struct SubscriptionTerms {
    int days = 0;
    std::optional<ProductGoods> instantFirstReward, everyDayReward, endReward;

    FIELDS(SubscriptionTerms, days, instantFirstReward, everyDayReward, endReward)
};

// What the player was shown when they paid with real money.
struct ProductOrder {
    ProductGoods product;
    SubscriptionTerms subscription;

    FIELDS(ProductOrder, product, UnlessDefault(subscription))
};

// A product of the catalogue, content/tables/market.yaml or sales.yaml. It lives as long as the game runs.
class MarketProduct final : public ProductGoods,
                            public IProduct,
                            public IRefundableProduct,
                            public IProductWithEntity,
                            public std::enable_shared_from_this<MarketProduct> {
public:
    MarketProduct() = default;
    explicit MarketProduct(const ProductGoods& goods) : ProductGoods(goods) {}

    const std::string& Id() const override { return inGameId; }
    const Price& GetPrice() const override { return price; }
    const Price& ConfigPrice() const override { return configPrice; }
    bool ForFree() const override { return free.GetValue(); }
    // False when all its mists are open already, and for subscriptions that are switched off.
    bool IsStillOffered() const override;
    // Delivers money, things, mists, the festival's ticket and the subscription, in this order.
    void Apply() override;
    void Refund() override {}

    std::string Name() const;  // in the player's language
    Game::EntityType PreviewEntityType() const override;
    int AmountOf(std::string_view currency) const;

    bool IsRefillable() const { return refillable.maxQuantity > 0; }
    bool IsRefillableInStock() { return !IsRefillable() || GetQuantity() > 0; }
    // How many are in stock. A stock whose period is over is refilled first.
    int GetQuantity();
    void TakeOneFromStock();

    std::string_view Action() const override { return "Purchase"; }
    Orvalib::OAEventParameters GetDescription() const override;
    // The id of its currency if it holds nothing else, or "Pack".
    std::string GetContentType() const;
    std::shared_ptr<Orvalib::Transaction> CreateTransaction() const;
    void Validate() const;

    SubscriptionTerms subscription;  // as it was sold; none on a product of the catalogue, which has today's

    Price startPrice;  // price balancing never goes below it
    Decimal priceBalanceStep;
    int discount = 0;  // percent
    bool gemsX5Dependent = false;
    SmartFlag free;

    int minQuestsToOpen = 0;
    bool best = false, lastOne = false;  // badges
    bool initialNewProduct = false;
    int cardIconIndex = 0;

    Refillable refillable;
    ProductRefillableState refillableState;
    static inline Event<> StockChangedEvent;  // of any product

private:
    void CalculateActualQuantity();
};

using MarketProducts = std::vector<MarketProduct*>;

}  // namespace App
