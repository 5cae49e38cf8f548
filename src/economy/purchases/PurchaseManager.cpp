#include "economy/purchases/PurchaseManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/FeaturesManager.h"
#include "economy/purchases/ProductCsvParser.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "game/data/StageUtils.h"
#include "game/land/FogOfWarManager.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"

using namespace Orvalib;
using namespace Game;

namespace App {
namespace {

// The purse is saved in any case, so a scenario that holds saves back must not hold back what the player has paid for.
void SaveWorld(const IProduct& product) {
    if (product.ForFree()) StageUtils::SaveWorld();
    else StageUtils::SaveWorldAlways();
}

auto IsOrderOf(std::string_view productId) {
    return [productId](const ProductOrder& order) { return order.product.inGameId == productId; };
}

}  // namespace

APP_MODULE(PurchaseManager, purchaseManager, resourceProvider, profile)

void PurchaseManager::BuyProduct(std::shared_ptr<IProduct> product, PurchaseContext context) {
    PurchaseStartEvent.Raise(*product);
    const auto process = std::make_shared<PurchaseProcess>(product, std::move(context));
    if (!product->IsStillOffered()) process->Finish(false);
    else if (product->GetPrice().IsRealMoney() && !product->ForFree()) iapPurchaseController.BuyProduct(process);
    else gamePurchaseController.BuyProduct(process);
}

void PurchaseManager::BuyProduct(MarketProduct& product, PurchaseContext context) {
    BuyProduct(product.shared_from_this(), std::move(context));
}

void PurchaseManager::ChargeProduct(IProduct& product) {
    if (product.GetPrice().IsRealMoney() && !dynamic_cast<MarketProduct*>(&product)) return;
    product.Apply();
    product.Clear();
    SaveWorld(product);
}

void PurchaseManager::RefundProduct(IProduct& product) {
    if (product.GetPrice().IsRealMoney()) return LogError("InApp product may not be refundable");
    auto& refundable = dynamic_cast<IRefundableProduct&>(product);
    AppManager::currency->AddResources(product.GetPrice().ToResourcePack(), product.Id(), StorageUpdateReason::refund);
    refundable.Refund();
    SaveWorld(product);
}

void PurchaseManager::OnPurchaseSuccess(const PurchaseProcess& process) {
    IProduct& product = *process.product;
    if (MarketProduct* listed = TryGetProduct(product.Id())) listed->TakeOneFromStock();
    PVAnalyticsEvent(AEvent::bought, {{"item", product.Id()},
                                      {"price", process.price.value},
                                      {"currency", process.price.currency},
                                      {"context", process.context.appState},
                                      {"type", product.Action()},
                                      {"content", product}})
        .Send();
    PurchaseSuccessEvent.Raise(product);
    PurchaseFinishEvent.Raise();
    PaidEvent.Raise(process.price);
    SaveWorld(product);
}

void PurchaseManager::OnPurchaseFail(const PurchaseProcess& process) {
    PurchaseFailEvent.Raise(*process.product);
    PurchaseFinishEvent.Raise();
}

MarketProduct* PurchaseManager::TryGetProduct(std::string_view productId) const {
    const auto* product = productsMap.Find(productId);
    return product ? product->get() : nullptr;
}

MarketProducts PurchaseManager::GetAllProducts() const {
    MarketProducts all;
    for (const auto [id, product] : productsMap) all.push_back(product.get());
    return all;
}

MarketProducts PurchaseManager::GetAllSubscriptions() const {
    MarketProducts all = GetAllProducts();
    std::erase_if(all, [](const MarketProduct* product) { return !product->isSubscription; });
    return all;
}

MarketProduct* PurchaseManager::FindInProducts(EntityType entityType) const {
    for (const auto [id, product] : productsMap)
        if (product->entities.Contains(entityType)) return product.get();
    return nullptr;
}

void PurchaseManager::AddOrder(const MarketProduct& product) {
    Change().orders.push_back({product, AppManager::subscriptions->TermsOf(product.Id())});
}

// An earlier order of the same product stays: it may be paid for, with the store's answer still to come.
void PurchaseManager::CancelOrder(std::string_view productId) {
    std::vector<ProductOrder>& orders = Change().orders;
    const auto latest = std::find_if(orders.rbegin(), orders.rend(), IsOrderOf(productId));
    if (latest != orders.rend()) orders.erase(std::prev(latest.base()));
}

void PurchaseManager::CloseOrders(std::string_view productId) { std::erase_if(Change().orders, IsOrderOf(productId)); }

std::shared_ptr<MarketProduct> PurchaseManager::FindSold(std::string_view productId) const {
    const auto* product = orderedEarlier.Find(productId);
    if (!product) product = productsMap.Find(productId);
    return product ? *product : nullptr;
}

MarketProducts PurchaseManager::GetAllForStore() const {
    MarketProducts all = GetAllProducts();
    for (const auto [id, product] : orderedEarlier)
        if (!TryGetProduct(id)) all.push_back(product.get());
    return all;
}

void PurchaseManager::SetProductFree(std::string_view productId, bool value, const void* responsibleObject) {
    MarketProduct* product = TryGetProduct(productId);
    if (!product) LogError("Unknown product: {}", productId);
    else if (value) product->free.SetValue(true, responsibleObject);
    else product->free.ClearValue(responsibleObject);
}

void PurchaseManager::ChangeProductPrice(std::string_view productId, int value) {
    MarketProduct* product = TryGetProduct(productId);
    if (!product || product->price.IntValue() == value) return;
    product->price.value = value;
    ProductPriceChangeEvent.Raise(*product);
}

void PurchaseManager::FixPricesForGemsX5(Decimal multiplier) {
    for (const auto [id, product] : productsMap) {
        if (!product->gemsX5Dependent) continue;
        for (Price* price : {&product->startPrice, &product->price, &product->configPrice}) price->value *= multiplier;
    }
}

void PurchaseManager::Validate() const {
    for (const auto [id, product] : productsMap) product->Validate();
}

void PurchaseManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& product : ProductCsvParser::ReadTable(csv, asset)) productsMap[product->Id()] = product;
}

// The store may answer before this module's turn to start has come.
void PurchaseManager::Prepare() {
    ModuleWithState::Prepare();
    for (const ProductOrder& order : Saved().orders) {
        const auto product = std::make_shared<MarketProduct>(order.product);
        product->subscription = order.subscription;
        orderedEarlier[product->Id()] = product;
    }
    untilDestroyed += MarketProduct::StockChangedEvent.Subscribe([this] { Change(); });
    iapPurchaseController.Prepare();
    untilDestroyed += IProduct::WantedEvent.Subscribe([this](const auto& product) { BuyProduct(product); });
}

Routine PurchaseManager::Init() {
    FixPricesForGemsX5(AppManager::features->GemMultiplier());
    for (const auto [id, state] : Saved().refillableStates)
        if (MarketProduct* product = TryGetProduct(id)) product->refillableState = state;
    for (const auto [id, product] : productsMap) AppManager::fogOfWar->AddProduct(product->territories, product);
    return BaseAppModule::Init();
}

void PurchaseManager::Gather(ProductStates& saved) {
    for (const auto [id, product] : productsMap) saved.refillableStates[id] = product->refillableState;
}

}  // namespace App
