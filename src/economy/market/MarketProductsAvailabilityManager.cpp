#include "economy/market/MarketProductsAvailabilityManager.h"

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {

APP_MODULE(MarketProductsAvailabilityManager, marketProductsAvailability)

bool MarketProductsAvailabilityManager::IsProductAvailable(std::string_view productId) const {
    const bool* saved = Saved().availabilityMap.Find(productId);
    return saved ? *saved : !conditions.Contains(productId);
}

void MarketProductsAvailabilityManager::SetProductAvailable(std::string_view productId, bool value) {
    if (const bool* saved = Saved().availabilityMap.Find(productId); saved && *saved == value) return;
    Change().availabilityMap[productId] = value;
}

void MarketProductsAvailabilityManager::AddTable(std::string_view csv, std::string_view asset) {
    const auto rows = CsvReader::ReadAsMap<MarketProductAvailabilityCondition>(csv, asset, "productId");
    for (const auto [productId, condition] : rows) conditions[productId] = condition;
}

std::vector<std::string_view> MarketProductsAvailabilityManager::AssetTypes() const {
    return {AssetType::MarketProductsAvailabilityConfig};
}

void MarketProductsAvailabilityManager::AddPackage(IAssetSource& package) {
    for (const Asset& table : package.ReadAll(AssetType::MarketProductsAvailabilityConfig))
        Guard([&] { AddTable(table.bytes, table.name); });
}

}  // namespace App
