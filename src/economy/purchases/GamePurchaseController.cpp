/*
 * Settles a purchase from the player's wallet and finishes its process, or raises an event that
 * says what is lacking. When gems could cover the gap, BuyProduct sends out an offer that carries
 * the open process, and OnProductForcePurchase takes the same offer back once it is accepted.
 */
#include "economy/purchases/GamePurchaseController.h"

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "game/data/TechEntities.h"
#include "game/player/CurrencyManager.h"

namespace App {

void GamePurchaseController::BuyProduct(std::shared_ptr<PurchaseProcess> process) {
    const IProduct& product = *process->product;
    const auto* thing = dynamic_cast<const IProductWithEntity*>(&product);
    const bool sellsGems = thing && thing->PreviewEntityType() == Game::TechCurrencyEntities::Gems;
    Price shortfall;
    if (product.ForFree() || AppManager::currency->TrySpend(process->price, shortfall, product.Id())) {
        process->Finish(true);
    } else if (convertPriceToGemsLocks.Composed() || sellsGems) {
        NotEnoughEvent.Raise();
    } else if (shortfall.currency != CurrencyType::Gem) {
        // The process stays unfinished here, since OnProductForcePurchase turns down a finished
        // one.
        GemOfferEvent.Raise({process, ConvertPriceToGems(shortfall), shortfall});
    } else {
        process->Finish(false);
        NotEnoughGemsEvent.Raise();
    }
}

void GamePurchaseController::OnProductForcePurchase(const GemOffer& offer) {
    PurchaseProcess& process = *offer.process;
    if (process.IsFinished() || !process.product->IsStillOffered()) return process.Finish(false);
    CurrencyManager& wallet = *AppManager::currency;
    // The gems first become the missing currency, then the full price is paid: with 70 of 100
    // coins, the shortfall is 30, and 100 are spent after the conversion.
    if (!wallet.TryConvert(offer.gems, offer.shortfall) || !wallet.TrySpend(process.price, process.product->Id()))
        return NotEnoughGemsEvent.Raise();
    // Set only after the spending above, which needs the original price, and before Finish, so
    // that its listeners find the gems.
    process.price = offer.gems;
    process.Finish(true);
}

Price GamePurchaseController::ConvertPriceToGems(const Price& productPrice) {
    const std::string& currency = productPrice.currency;
    if (currency == CurrencyType::Gem) return productPrice;
    if (currency != CurrencyType::Coin && currency != CurrencyType::Stone)
        throw std::invalid_argument("Can't convert " + currency + " currency to gems");
    const AppConfig& config = AppManager::configManager->appConfig;
    const Decimal rate = currency == CurrencyType::Coin ? config.gemsToCoinsRate : config.gemsToStonesRate;
    // At a rate of 20, 50 coins make 2.5 and cost 2 gems; 5 coins make 0.25, which is raised from
    // 0 to 1.
    return {CurrencyType::Gem, std::max<std::int64_t>(1, (productPrice.value / rate).Truncate())};
}

}  // namespace App
