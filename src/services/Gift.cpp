#include "services/Gift.h"

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "game/data/EntityFactory.h"
#include "game/player/CurrencyManager.h"
#include "services/GiftLimits.h"

using namespace Game;

namespace App {

bool Gift::AddMoney(const std::string& currency, int amount) {
    if (!AppManager::currency->HasStorage(currency) || amount < 0 || amount > GiftLimits::mostMoney) {
        LogError("The gift {:.100} cannot give {} of the currency '{:.100}'", source, amount, currency);
        return false;
    }
    money.emplace_back(currency, amount);
    return true;
}

bool Gift::AddThings(const std::string& type, int count) {
    if (!EntityFactory::Current().ValidateType(type) || count > GiftLimits::mostThings - std::ssize(things)) {
        LogError("The gift {:.100} cannot give {} of the thing '{:.100}'", source, count, type);
        return false;
    }
    things.insert(things.end(), std::max(count, 0), type);
    return true;
}

bool Gift::AddProduct(const std::string& productId) {
    MarketProduct* product = AppManager::purchaseManager->TryGetProduct(productId);
    if (product) products.push_back(product);
    else LogError("Product {:.100} not found", productId);
    return product;
}

void Gift::Deliver(EntityType orbType) {
    for (const auto& [currency, amount] : money)
        AppManager::currency->AddResources(amount, currency, source, StorageUpdateReason::present);
    if (!things.empty()) DeliverThings(things, orbType);
    for (MarketProduct* product : products) Guard([&] { AppManager::purchaseManager->ChargeProduct(*product); });
}

}  // namespace App
