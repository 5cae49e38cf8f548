#pragma once

#include "economy/purchases/MarketProduct.h"
#include "sales/Sale.h"

namespace App {

// A row of chests on an event's island, of which one is free every few hours. The chests are bought straight from the
// catalogue, so the sale ends only when its time is over or when the island's shop is bought out; its own product is a
// placeholder.
class LocationEventChestsSale final : public Sale {
public:
    using Sale::Sale;

    // Throws when the catalogue lacks one.
    static MarketProducts Products();
    bool IsAvailableToBuy(const MarketProduct& chest) const {
        return !chest.price.IsZero() || IsFreeProductAvailable();
    }

private:
    void OnPlay() override;
    bool IsOfUse() const override;
    SaleProducts GenerateProducts() override;
    void CheckProducts(SaleCheck& check) const override;
};

}  // namespace App
