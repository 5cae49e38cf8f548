#include "economy/market/ProductsTabModule.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/data/StableSort.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"

using Game::GameStageController;

namespace App {

ProductsTabModule::ProductsTabModule(MarketTabId id, Symbol viewName, int priority, const ProductSet& set)
    : BaseTabModule(id, viewName, priority), set(set) {
    if (id == MarketTabId::Gems) sound = Game::Sfx::ui_bank_gemstone;
    listening += GameStageController::WorldEnterEvent.Subscribe([this](const GameStageController& stage) {
        if (stage.LevelType() != Game::GameLevelType::Garden) return;
        inGarden += Game::GameQuestController::Current()->QuestRewardReceivedEvent.Subscribe(
            [this](auto&) { UpdateNotification(); });
        UpdateNotification();
    });
    listening += GameStageController::WorldExitEvent.Subscribe([this](const GameStageController& stage) {
        if (stage.LevelType() == Game::GameLevelType::Garden) UpdateNotification();
        inGarden.Clear();
    });
}

MarketProducts ProductsTabModule::Products() const {
    MarketProducts products = set.AvailableProducts();
    StableSortBy(products, [](const MarketProduct* product) {
        if (!product->isSubscription) return 1;
        return AppManager::subscriptions->IsSubscriptionActive(product->Id()) ? 2 : 0;
    });
    return products;
}

// Of two taps in one frame the second comes before the card shows that nothing is left.
void ProductsTabModule::OnPurchase(MarketProduct& product, std::int64_t timePassed) {
    if (!product.IsRefillableInStock()) return;
    PurchaseContext context;
    context.timePassed = timePassed;
    PVAnalyticsEvent(AEvent::buyButton, {{"item", product.Id()},
                                         {"productId", product.StoreId()},
                                         {"price", product.price.value},
                                         {"currency", product.price.GetCurrencyString()},
                                         {"isIAP", product.price.IsRealMoney()},
                                         {"level", context.level},
                                         {"context", context.appState},
                                         {"timePassed", timePassed}})
        .Send();
    AppManager::purchaseManager->BuyProduct(product, context);
}

void ProductsTabModule::OnOpenClick(const MarketProduct& product) {
    AppManager::profile->SetMarketProductIsOpen(product.Id());
    UpdateNotification();
}

void ProductsTabModule::UpdateNotification() {
    const auto waits = [](const MarketProduct* product) { return Tools::WaitsToBeOpened(*product); };
    notifier.SetAlert(std::ranges::any_of(set.AvailableProducts(), waits));
}

}  // namespace App
