#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Store.h"
#include "tests/driver/Driver.h"

using namespace App;

namespace {

MarketProduct& ProductNamed(const Arguments& arguments) {
    MarketProduct* product = AppManager::purchaseManager->TryGetProduct(arguments.Get(0));
    if (!product) throw DataError("there is no such product");
    return *product;
}

void PrintProduct(Driver& driver, const Arguments& arguments) {
    MarketProduct& product = ProductNamed(arguments);
    const std::string stock = product.IsRefillable() ? fmt::format(", {} left", product.GetQuantity()) : "";
    driver.Print("{} {}{}", product.price.GetLocalizedString(), product.price.currency, stock);
}

void CommandStore(Driver& driver, const Arguments& arguments) {
    Store& store = Store::Current();
    const std::string what = arguments.Get<std::string>(0, "");
    if (what.empty()) {
        driver.Print("{} paid, {} unconfirmed", store.GetAccount().purchaseCount, store.GetAccount().pending.size());
    } else if (what == "yes" || what == "no") {
        driver.WaitUntil("the store's question", [&] { return store.Question().has_value(); });
        store.Answer(what == "yes");
    } else if (what == "slow") store.behaviour.delay = arguments.Get<double>(1);
    else if (what == "absent") store.behaviour.absent = true;
    else if (what == "broken") {
        store.behaviour.startFailure = InitializationFailureReason::PurchasingUnavailable;
        store.behaviour.startFailureMessage = arguments.Get<std::string>(1, "");
    } else if (what == "refuse") store.behaviour.refusal = arguments.Get<PurchaseFailureReason>(1);
    else if (what == "repeat") store.behaviour.repeating = true;
    else if (what == "well") store.behaviour = {};
    else throw DataError("the store cannot do that");
}

const DriverCommands commands{
    {"buy PRODUCT", "buys a product of the catalogue without opening the market",
     [](Driver&, const Arguments& arguments) { AppManager::purchaseManager->BuyProduct(ProductNamed(arguments)); }},
    {"product PRODUCT", "prints its price and its stock", PrintProduct},
    {"store [yes|no|slow SECONDS|absent|broken [MESSAGE]|refuse REASON|repeat|well]",
     "prints the test store's account, answers its sheet, or sets how it behaves", CommandStore},
};

}  // namespace
