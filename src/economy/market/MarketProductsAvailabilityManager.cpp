#include "economy/market/MarketProductsAvailabilityManager.h"

#include "app/AppManager.h"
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

}  // namespace App
