#pragma once

#include "economy/market/TabModule.h"

namespace App {

class MarketProduct;
struct ProductSet;

// A tab that sells the products of one set. It alerts while one of them waits to be opened.
class ProductsTabModule final : public BaseTabModule {
public:
    ProductsTabModule(MarketTabId id, Symbol viewName, int priority, const ProductSet& set);

    // Those that are available now, as the tab shows them: subscriptions first while they are for sale, last while they
    // run.
    std::vector<MarketProduct*> Products() const;

    // Handlers of the cards' buttons. `timePassed` is how long the market has been open, in milliseconds.
    static void OnPurchase(MarketProduct& product, std::int64_t timePassed);
    void OnOpenClick(const MarketProduct& product);

private:
    void UpdateNotification();

    const ProductSet& set;
    Subscriptions listening, inGarden;
};

}  // namespace App
