#include "game/land/FogOfWarManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {
namespace {

struct PremiumTerritory {
    std::string_view name, saleId, dialog;
};
constexpr PremiumTerritory premiumTerritories[] = {
    {"PremiumA", "PremiumTerritory_1", "PremiumTerritoryDialog"},
    {"PremiumB", "PremiumTerritory_2", "PremiumTerritory2Dialog"},
};

}  // namespace

APP_MODULE(FogOfWarManager, fogOfWar, resourceProvider)

std::vector<std::string> FogOfWarManager::GetMistNames() const {
    std::vector<std::string> names;
    for (const auto [name, fog] : map) names.push_back(name);
    return names;
}

void FogOfWarManager::AddProduct(const std::vector<std::string>& mistNames, std::shared_ptr<IProduct> product) {
    if (mistNames.size() == 1) productsMap[mistNames.front()] = std::move(product);
}

bool FogOfWarManager::RequireOpenTerritory(std::string_view mistName) {
    const FogConfig* fog = TryGetTerritory(mistName);
    if (!fog || !fog->Premium) return false;
    Offer(*fog);
    return true;
}

void FogOfWarManager::Offer(const FogConfig& fog) {
    const auto territory = std::ranges::find(premiumTerritories, fog.Territory, &PremiumTerritory::name);
    if (territory == std::end(premiumTerritories)) return;
    if (ShowSaleEvent.Invoke(territory->saleId, true)) return;
    const std::shared_ptr<IProduct>* product = productsMap.Find(fog.Name);
    if (!product) return LogError("{} fog unlock product not found", fog.Name);
    PremiumOfferEvent.Raise({fog, **product, territory->dialog});
}

void FogOfWarManager::BuyOpenTerritory(std::string_view mistName) const {
    if (const std::shared_ptr<IProduct>* product = productsMap.Find(mistName)) IProduct::WantedEvent.Raise(*product);
}

void FogOfWarManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const FogConfig& fog : CsvReader::Read<FogConfig>(csv, asset)) map[fog.Name] = fog;
}

}  // namespace App
