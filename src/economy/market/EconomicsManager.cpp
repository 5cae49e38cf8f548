#include "economy/market/EconomicsManager.h"

#include <cmath>

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/utils/RandomUtility.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/land/money/EntitySaleController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;

namespace App {
namespace {

// The one thing that a product holds, if its price is of those that move.
EntityType BalancedEntity(const MarketProduct& product) {
    if (product.price.currency == CurrencyType::Gem || product.price.IsRealMoney()) return {};
    const bool holdsOnlyOne =
        product.resources.IsEmpty() && product.entities.Count() == 1 && product.entities.FullCount() == 1;
    return holdsOnlyOne ? product.PreviewEntityType() : EntityType();
}

// The saved price keeps the fraction that the catalogue's has lost.
Decimal GetProductCurrentPrice(const MarketProduct& product) {
    return AppManager::profile->TryGetProductRaisedPrice(product.Id()).value_or(product.price.value);
}

// Nothing may become so dear that the purse cannot hold its price, or that nobody would buy it any more.
void SetPrice(const MarketProduct& product, Decimal price) {
    constexpr int mostTimesDearer = 10;
    const CurrencyStorage& purse = AppManager::currency->GetStorage(product.price.currency).Read();
    const Decimal dearest =
        std::min(Decimal(purse.AmountToFillUp()) + purse.amount, product.startPrice.value * mostTimesDearer);
    price = std::max(std::min(price, dearest), product.startPrice.value);
    if (price > product.startPrice.value) AppManager::profile->SetProductRaisedPrice(product.Id(), price);
    else AppManager::profile->RemoveProductRaisedPrice(product.Id());
    AppManager::purchaseManager->ChangeProductPrice(product.Id(), static_cast<int>(price.Truncate()));
}

// Where several products sell the thing, chance picks the one that moves.
void ChangePrice(EntityType entity, const std::string& currency, bool lower, Decimal steps) {
    MarketProducts products = AppManager::marketManager->GetAllProducts();
    std::erase_if(products, [&](const MarketProduct* product) {
        if (BalancedEntity(*product) != entity) return true;
        return lower ? GetProductCurrentPrice(*product) <= product->startPrice.value
                     : product->price.currency != currency;
    });
    if (products.empty()) return;
    const MarketProduct& product = *products[Orvalib::RandomUtility::Range(0, static_cast<int>(products.size()))];
    SetPrice(product, GetProductCurrentPrice(product) + (lower ? -steps : steps) * product.priceBalanceStep);
}

// The table's price may have risen above the saved one meanwhile, or stand still from now on.
void UpdateAllProducts() {
    for (const MarketProduct* product : AppManager::marketManager->GetAllProducts())
        if (const std::optional<Decimal> raised = AppManager::profile->TryGetProductRaisedPrice(product->Id()))
            SetPrice(*product, product->priceBalanceStep > 0 ? *raised : 0);
}

}  // namespace

APP_MODULE(EconomicsManager, economics, profile, currency, marketManager, purchaseManager)

void EconomicsManager::ChangePricesForEntity(EntityType entity, const std::string& currency, bool lower) {
    const EntityFactory& catalogue = EntityFactory::Current();
    const GameEntityChain* chain = catalogue.TryGetChain(entity);
    if (!chain) return ChangePrice(entity, currency, lower, 1);
    const int level = catalogue.GetEntityDescription(entity)->level;
    for (const EntityDescription* link : chain->entities)
        if (link->level <= level)
            ChangePrice(link->entityType, currency, lower,
                        Decimal(std::pow(3.f, static_cast<float>(level - link->level))));
}

Routine EconomicsManager::Init() {
    listening += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](const IProduct& bought) {
        const auto* product = dynamic_cast<const MarketProduct*>(&bought);
        if (const EntityType entity = product ? BalancedEntity(*product) : EntityType())
            ChangePricesForEntity(entity, product->price.currency, false);
    });
    listening += GameStageController::WorldEnterEvent.Subscribe([this](const GameStageController& stage) {
        const auto onEntitySold = [this](EntityType entity) {
            ChangePricesForEntity(entity, CurrencyType::Coin, true);
        };
        EntitySaleController& sales = *stage.gameManager->Get<EntitySaleController>();
        inWorld += sales.SellEvent.Subscribe(onEntitySold);
        inWorld += sales.RemoveEvent.Subscribe(onEntitySold);
    });
    listening += GameStageController::WorldExitEvent.Subscribe([this](auto&) { inWorld.Clear(); });
    UpdateAllProducts();
    return BaseAppModule::Init();
}

}  // namespace App
