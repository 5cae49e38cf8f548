#pragma once

#include "economy/purchases/PurchaseProcess.h"
#include "engine/core/OwnerMap.h"

namespace App {

// The purse lacks a part of a price, and gems would make up for it.
struct GemOffer {
    std::shared_ptr<PurchaseProcess> process;
    Price gems;
    Price shortfall;
};

// Pays every purchase that costs no real money, out of the purse. For missing coins or bricks it offers gems, unless
// these are what is bought.
class GamePurchaseController {
public:
    void BuyProduct(std::shared_ptr<PurchaseProcess> process);
    // Called when the player accepts paying the shortfall in gems. Declining needs no call: the purchase never
    // finishes.
    void OnProductForcePurchase(const GemOffer& offer);

    // Rounded down, but at least one gem. Throws for a currency that has no rate.
    static Price ConvertPriceToGems(const Price& productPrice);

    OwnerFlag convertPriceToGemsLocks;  // while a scenario holds one, no gems are offered

    // Raised when the purse falls short, with the offer to pay the rest in gems.
    Event<const GemOffer&> GemOfferEvent;
    Event<> NotEnoughEvent;
    Event<> NotEnoughGemsEvent;
};

}  // namespace App
