#pragma once

#include "app/assets/AssetType.h"
#include "economy/purchases/GamePurchaseController.h"
#include "economy/purchases/InAppPurchaseController.h"
#include "economy/purchases/MarketProduct.h"
#include "framework/persistence/ModuleWithState.h"
#include "framework/utils/ReactionEvent.h"

namespace App {

struct ProductStates {
    OrderedMap<std::string, ProductRefillableState> refillableStates;
    std::vector<ProductOrder> orders;  // for which the store has not answered yet

    FIELDS(ProductStates, refillableStates, UnlessDefault(orders))
};

// The one way to buy anything, and the catalogue of what the market and the offers sell.
//
//     AppManager::purchaseManager->BuyProduct(std::make_shared<PayLockProduct>(lock));
//
// The outcome is told by the events: inside the call when the purse can pay, later when the player or the store must
// answer first, and never when the player declines the gem offer. Purse, stock and world are saved together.
class PurchaseManager : public Orvalib::ModuleWithState<ProductStates>, public Orvalib::TablesUser {
public:
    PurchaseManager() : ModuleWithState("productStates") {
        UseTables(AssetType::MarketProductsCSV, &PurchaseManager::AddTable);
    }

    void BuyProduct(std::shared_ptr<IProduct> product, PurchaseContext context = {});
    void BuyProduct(MarketProduct& product, PurchaseContext context = {});
    // Delivers a present: no payment and no events.
    void ChargeProduct(IProduct& product);
    // Undoes the purchase of an IRefundableProduct that did not cost real money. The price is returned even beyond the
    // purse's limit.
    void RefundProduct(IProduct& product);

    Event<IProduct&> PurchaseStartEvent;
    Event<IProduct&> PurchaseSuccessEvent;  // it has been delivered
    Event<IProduct&> PurchaseFailEvent;
    Event<> PurchaseFinishEvent;    // after either
    Event<const Price&> PaidEvent;  // last after a success: what the purchase cost in the end
    Event<IProduct&> ProductPriceChangeEvent;
    // Asked before the store's answer is delivered. While anybody answers yes, it waits for the next world.
    Orvalib::FIFOReactionEvent<const IProduct&> MustWaitEvent;
    Event<const std::string&> BattlePassPremiumEvent;  // the ticket of this festival is being delivered

    // ---- The catalogue, in the order of its tables ----

    MarketProduct* TryGetProduct(std::string_view productId) const;
    std::vector<MarketProduct*> GetAllProducts() const;
    std::vector<MarketProduct*> GetAllSubscriptions() const;
    // The first product that holds such a thing.
    MarketProduct* FindInProducts(Game::EntityType entityType) const;

    // ---- What was ordered for real money comes as the player was shown it, also in a later run ----

    void AddOrder(const MarketProduct& product);
    void CancelOrder(std::string_view productId);  // the latest
    void CloseOrders(std::string_view productId);
    // As it was ordered in an earlier run, or else as the catalogue has it.
    std::shared_ptr<MarketProduct> FindSold(std::string_view productId) const;
    // The catalogue, and what was ordered before it left that.
    std::vector<MarketProduct*> GetAllForStore() const;

    // ---- Prices ----

    // The product is free for as long as at least one responsible object has set it so.
    void SetProductFree(std::string_view productId, bool value, const void* responsibleObject);
    void ChangeProductPrice(std::string_view productId, int value);
    void FixPricesForGemsX5(Decimal multiplier);
    void SetConvertPriceToGemsLock(bool locked, Owner lock) {
        gamePurchaseController.convertPriceToGemsLocks.Set(lock, locked);
    }

    void Validate() const;

    // A later product of the same id replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

    void Prepare() override;
    Routine Init() override;

    GamePurchaseController gamePurchaseController;
    InAppPurchaseController iapPurchaseController;

private:
    friend PurchaseProcess;
    void OnPurchaseSuccess(const PurchaseProcess& process);
    void OnPurchaseFail(const PurchaseProcess& process);

    void Gather(ProductStates& saved) override;

    OrderedMap<std::string, std::shared_ptr<MarketProduct>> productsMap;
    OrderedMap<std::string, std::shared_ptr<MarketProduct>> orderedEarlier;
};

}  // namespace App
