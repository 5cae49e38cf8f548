#include "economy/market/MarketManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/market/ProductsTabModule.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/data/StableSort.h"
#include "framework/tables/CsvReader.h"
#include "game/player/ProfileManager.h"

using namespace Orvalib;

namespace App {
namespace {

using enum MarketTabId;

constexpr MarketTabId tabOrders[] = {Main, TimeLevel, EventLocation, Eggs, Gems, Daily};

// At the very first start all products count as seen, except those that are to be new from the beginning.
void SetupProducts(ProductSet& set) {
    ProfileManager& profile = *AppManager::profile;
    std::vector<std::string> unknown;
    set.products.clear();
    for (const std::string& id : std::exchange(set.productIds, {})) {
        MarketProduct* product = AppManager::purchaseManager->TryGetProduct(id);
        if (product) set.products.push_back(product);
        else unknown.push_back(id);
        if (product && !product->initialNewProduct && !profile.IsFirstLaunchOnCurrentVersion())
            profile.AddProductToChecked(id);
    }
    StableSortBy(set.products, &MarketProduct::minQuestsToOpen);
    for (const MarketProduct* product : set.products) set.productIds.push_back(product->Id());
    set.productIds.insert(set.productIds.end(), unknown.begin(), unknown.end());
}

// A cell that reads as a number is no id.
std::string IdIn(const OrderedMap<std::string, CsvReader::Cell>& row, std::string_view column) {
    const std::string* text = std::get_if<std::string>(row.Find(column));
    return text ? *text : "";
}

// A subscription that is switched off stays for who has it.
bool IsShown(const MarketProduct& product) {
    const std::string& id = product.Id();
    return AppManager::marketProductsAvailability->IsProductAvailable(id) &&
           (!product.isSubscription || product.IsStillOffered() || AppManager::subscriptions->IsSubscriptionActive(id));
}

MarketProducts OnlyAvailable(MarketProducts products) {
    std::erase_if(products, [](const MarketProduct* product) { return !IsShown(*product); });
    return products;
}

}  // namespace

APP_MODULE(MarketManager, marketManager, resourceProvider, purchaseManager)

MarketProducts ProductSet::AvailableProducts() const { return OnlyAvailable(products); }

MarketSettings MarketManager::UsualSettings() const {
    return tutorialSettings.Composed().value_or(MarketSettings{.tab = Eggs});
}

void MarketManager::ShowMarket() { ShowMarket(UsualSettings()); }

void MarketManager::ShowMarket(MarketSettings settings) {
    if (settings.tabs == None && settings.tab == None) throw std::invalid_argument("Both tab and tabs can't be None!");
    if (settings.tabs == None) settings.tabs = settings.tab;
    const MarketTabId allowed = filters.Composed();
    if (!HasFlag(allowed, settings.tab) && (settings.tabs & allowed) != None) settings = UsualSettings();
    settings.tabs = settings.tabs & allowed;
    ShowEvent.Raise(settings);
}

void MarketManager::RegisterTab(std::unique_ptr<BaseTabModule> module) {
    const MarketTabId id = module->id;
    tabModules[id] = std::move(module);
}

void MarketManager::RegisterTab(std::string_view setId, MarketTabId tabId, int priority) {
    const ProductSet* set = TryGetProductSet(setId);
    if (!set) throw std::invalid_argument(fmt::format("Product set {} doesn't exist", setId));
    const Symbol viewName = tabId == Gems ? "GemsTabView" : "EntitiesTabView";
    RegisterTab(std::make_unique<ProductsTabModule>(tabId, viewName, priority, *set));
}

std::vector<BaseTabModule*> MarketManager::GetTabModules() const {
    std::vector<BaseTabModule*> ordered;
    for (const MarketTabId id : tabOrders)
        if (const auto* module = tabModules.Find(id)) ordered.push_back(module->get());
    return ordered;
}

ProductSet* MarketManager::ExistingSet(std::string_view setId) {
    ProductSet* set = store.Find(setId);
    if (!set) LogError("Product set {} doesn't exist", setId);
    return set;
}

void MarketManager::FillProductSet(std::string_view setId, const std::vector<std::string>& productIds) {
    ProductSet* set = ExistingSet(setId);
    if (!set) return;
    set->productIds.insert(set->productIds.end(), productIds.begin(), productIds.end());
    SetupProducts(*set);
}

void MarketManager::ClearProductSet(std::string_view setId) {
    if (ProductSet* set = ExistingSet(setId)) *set = {};
}

MarketProducts MarketManager::GetAllProducts() const {
    MarketProducts all;
    for (const auto [id, set] : store)
        for (MarketProduct* product : set.products)
            if (!std::ranges::count(all, product)) all.push_back(product);
    return all;
}

MarketProducts MarketManager::GetShownProducts() const { return OnlyAvailable(GetAllProducts()); }

bool MarketManager::IsAvailable(Game::EntityType type) const {
    const auto holdsIt = [type](const MarketProduct* product) { return product->entities.Contains(type); };
    return std::ranges::any_of(GetShownProducts(), holdsIt);
}

void MarketManager::AddTable(std::string_view csv, std::string_view asset) {
    store.Clear();
    std::string setId;
    for (const auto& row : CsvReader::Read(csv, asset)) {
        if (std::string id = IdIn(row, "id"); !id.empty()) setId = std::move(id);
        ProductSet& set = store[setId];
        if (std::string id = IdIn(row, "products"); !id.empty()) set.productIds.push_back(std::move(id));
    }
}

// A table that lacks a set costs that tab, and does not keep the game from starting.
Routine MarketManager::Init() {
    for (auto [id, set] : store) SetupProducts(set);
    AppManager::profile->SetIsFirstLaunchOnCurrentVersion(true);
    Guard([this] { RegisterTab(ProductSet::MAIN, Main, 2); });
    Guard([this] { RegisterTab(ProductSet::EGGS, Eggs, 2); });
    Guard([this] { RegisterTab(ProductSet::GEMS, Gems, 2); });
    return BaseAppModule::Init();
}

}  // namespace App
