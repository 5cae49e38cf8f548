// The game actions that count purchases.
#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/actions/GameEventHandler.h"

using namespace Game;

namespace App {
namespace {

void FollowProduct(GameEventHandler& handler) {
    handler.On(AppManager::purchaseManager->PurchaseSuccessEvent,
               [&handler](const IProduct& product) { handler.CountIf(product.Id() == handler.filter); });
}

// Of a product with several kinds that match, only the first counts.
void FollowBoughtEntities(GameEventHandler& handler) {
    handler.On(AppManager::purchaseManager->PurchaseSuccessEvent, [&handler](const IProduct& product) {
        const auto* ware = dynamic_cast<const MarketProduct*>(&product);
        if (!ware) return;
        for (const auto [type, amount] : ware->entities)
            if (handler.entities.CheckEntityType(type)) return handler.Increment(amount);
    });
}

const GameActionSources sources{
    {GameEvent::product_bought, FollowProduct},
    {GameEvent::buy_entities, FollowBoughtEntities},
};

}  // namespace
}  // namespace App
