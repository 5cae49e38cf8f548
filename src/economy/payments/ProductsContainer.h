#pragma once

#include "economy/purchases/MarketProduct.h"
#include "engine/device/Store.h"

namespace App {

// The products of the catalogue that the store of this platform sells, by their ids there.
class ProductsContainer {
public:
    explicit ProductsContainer(const MarketProducts& catalogue);

    StoreConfiguration FillBuilderProducts() const;
    // Copies the store's local prices into the products.
    void UpdateProducts(const Store& store) const;
    const MarketProduct* GetProduct(std::string_view productStoreId) const;  // none for an unknown one

private:
    OrderedMap<std::string, MarketProduct*> productsMap;
};

}  // namespace App
