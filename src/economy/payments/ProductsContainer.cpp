#include "economy/payments/ProductsContainer.h"

#include "framework/GameConfig.h"

namespace App {
namespace {

constexpr const char *appleStore = "MacAppStore", *googleStore = "GooglePlay";

}  // namespace

ProductsContainer::ProductsContainer(const MarketProducts& catalogue) {
    for (MarketProduct* product : catalogue)
        if (!product->StoreId().empty()) productsMap[product->StoreId()] = product;
}

StoreConfiguration ProductsContainer::FillBuilderProducts() const {
    const bool android = Orvalib::GameConfig::buildConfig.target == Orvalib::BuildTarget::android;
    StoreConfiguration configuration{android ? googleStore : appleStore};
    for (const auto [storeId, product] : productsMap) {
        LogInfo("Initialize store product: {} ({})", storeId, product->Id());
        StoreProductDefinition definition{.id = product->Id(), .listPrice = product->configPrice.value};
        if (!product->appStoreId.empty()) definition.storeSpecificIds[appleStore] = product->appStoreId;
        if (!product->googlePlayId.empty()) definition.storeSpecificIds[googleStore] = product->googlePlayId;
        configuration.products.push_back(std::move(definition));
    }
    return configuration;
}

void ProductsContainer::UpdateProducts(const Store& store) const {
    for (const auto [storeId, product] : productsMap) {
        const StoreProduct* sold = store.WithStoreSpecificId(storeId);
        if (!sold) continue;
        LogInfo("Product initialized: '{}', '{}', price: '{} {}'", sold->id, sold->storeSpecificId,
                sold->localizedPrice.ToString(), sold->isoCurrencyCode);
        product->price.value = sold->localizedPrice;
        product->price.currencyString = sold->isoCurrencyCode;
        product->price.localizedString = sold->localizedPriceString;
    }
}

const MarketProduct* ProductsContainer::GetProduct(std::string_view productStoreId) const {
    const auto* product = productsMap.Find(productStoreId);
    return product ? *product : nullptr;
}

}  // namespace App
