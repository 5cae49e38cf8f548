#include "events/location/LocationEventShopRewardsManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "events/pass/BattlePassManager.h"
#include "framework/tables/CsvReader.h"
#include "game/data/TechEntities.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

using Product = LocationEventShopProductConfig;

LocationEventShopRewardsManager& Shop() { return *AppManager::locationEventShopRewardsManager; }

// One purchase, at the price of the moment.
class LocationEventShopReward final : public InGameProduct, public IProductWithEntity, public IRefundableProduct {
public:
    explicit LocationEventShopReward(const Product& config)
        : InGameProduct("BuyLocationEventReward", Shop().GetActualPrice(config)), config(config) {}

    EntityType PreviewEntityType() const override { return config.Entity(); }
    bool IsStillOffered() const override { return Shop().IsRewardAvailableForBuy(config); }
    std::string_view Action() const override { return "BuyLocationEventReward"; }
    OAEventParameters GetDescription() const override { return {{"entity", config.Entity()}}; }

    void Apply() override {
        const EntityTypeList prize = AppManager::battlePass->SolveRewards({config.Entity()});
        DeliverThings(prize, OrbType::LocationEventOrb);
        Shop().IncrementBuyCount(config);
        const OAEventParameters content{{"number", Shop().GetBoughtCount(config)}};
        PVAnalyticsEvent(AEvent::eventReward, {{"id", config.eventId}, {"item", prize}, {"content", content}}).Send();
    }

    // Only a prize that still waits for the garden can be taken back.
    void Refund() override {
        ProfileManager::Entities prize;
        prize.AddRange(AppManager::battlePass->SolveRewards({config.Entity()}));
        AppManager::profile->RemoveRewardEntities(prize, ProfileManager::RewardSource::LocationEvent);
        Shop().DecrementBuyCount(config);
    }

private:
    const Product config;
};

}  // namespace

APP_MODULE(LocationEventShopRewardsManager, locationEventShopRewardsManager, resourceProvider)

EntityType LocationEventShopProductConfig::Entity() const {
    const std::optional<DropFormula> formula = DropFormula::TryCreate(dropFormula);
    return formula ? formula->GetPreview() : EntityType();
}

std::vector<const Product*> LocationEventShopRewardsManager::GetShopProducts(std::string_view eventId) const {
    std::vector<const Product*> products;
    for (const auto [id, product] : OfEvent(productConfigsMap, eventId)) products.push_back(&product);
    return products;
}

const Product* LocationEventShopRewardsManager::TryGetProductConfig(std::string_view eventId, int id) const {
    return OfEvent(productConfigsMap, eventId).Find(id);
}

const Product* LocationEventShopRewardsManager::GetCheapestProduct(std::string_view eventId) const {
    const Product* cheapest = nullptr;
    for (const Product* product : GetShopProducts(eventId))
        if (IsRewardAvailableForBuy(*product) &&
            (!cheapest || GetActualPrice(*product).value < GetActualPrice(*cheapest).value))
            cheapest = product;
    return cheapest;
}

int LocationEventShopRewardsManager::GetBoughtCount(const Product& product) const {
    const int* count = OfEvent(Saved().boughtCount, product.eventId).boughtCount.Find(NumberOf(product));
    return count ? std::max(*count, 0) : 0;
}

bool LocationEventShopRewardsManager::IsRewardAvailableForBuy(const Product& product) const {
    return GetBoughtCount(product) < std::ssize(product.prices);
}

Price LocationEventShopRewardsManager::GetActualPrice(const Product& product) const {
    return {product.currency, product.prices[std::min<int>(GetBoughtCount(product), std::ssize(product.prices) - 1)]};
}

bool LocationEventShopRewardsManager::HaveEnoughCurrency(const Product& product) const {
    return AppManager::currency->IsEnoughCurrency(GetActualPrice(product));
}

bool LocationEventShopRewardsManager::IsEnoughCurrencyToBuyRewards(std::string_view eventId) const {
    const Product* cheapest = GetCheapestProduct(eventId);
    return cheapest && HaveEnoughCurrency(*cheapest);
}

void LocationEventShopRewardsManager::TryBuyReward(const Product& product) {
    if (IsRewardAvailableForBuy(product) && HaveEnoughCurrency(product))
        AppManager::purchaseManager->BuyProduct(std::make_shared<LocationEventShopReward>(product));
}

void LocationEventShopRewardsManager::IncrementBuyCount(const Product& product) {
    ++Change().boughtCount[product.eventId].boughtCount[NumberOf(product)];
    PurchaseEvent.Raise(product.eventId, product.id);
}

void LocationEventShopRewardsManager::DecrementBuyCount(const Product& product) {
    if (GetBoughtCount(product) > 0) --Change().boughtCount[product.eventId].boughtCount[NumberOf(product)];
}

int LocationEventShopRewardsManager::GetProductsBoughtAmount(std::string_view eventId) const {
    int amount = 0;
    for (const auto [id, count] : OfEvent(Saved().boughtCount, eventId).boughtCount)
        amount += std::clamp(count, 0, 1000);
    return amount;
}

int LocationEventShopRewardsManager::GetProductsTotalAmount(std::string_view eventId) const {
    int amount = 0;
    for (const auto [id, product] : OfEvent(productConfigsMap, eventId)) amount += std::ssize(product.prices);
    return amount;
}

// In single precision like the thresholds, so that 1 of 5 reaches 0.2.
float LocationEventShopRewardsManager::GetProgress(std::string_view eventId) const {
    const int total = GetProductsTotalAmount(eventId);
    return total > 0 ? static_cast<float>(GetProductsBoughtAmount(eventId)) / static_cast<float>(total) : 0;
}

// A product without a price is free, once.
void LocationEventShopRewardsManager::AddTable(std::string_view csv, std::string_view asset) {
    for (Product& row : CsvReader::Read<Product>(csv, asset)) {
        if (row.prices.empty()) row.prices = {0};
        if (row.dropFormula.empty()) LogError("{}: the product {} of {} lacks a reward", asset, row.id, row.eventId);
        else productConfigsMap[row.eventId][row.id] = row;
    }
}

Routine LocationEventShopRewardsManager::Init() {
    for (const auto [id, shop] : productConfigsMap) {
        KnownRows products = OfEvent(Saved().boughtCount, id).products;
        if (products.Follow(GiftsOf(shop))) Change().boughtCount[id].products = std::move(products);
    }
    return BaseAppModule::Init();
}

}  // namespace App
