#include "sales/offers/LocationEventChestsSale.h"

#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "app/config/AppConfigManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "events/LiveEvent.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "game/data/TechEntities.h"
#include "sales/offers/Offers.h"

namespace App {
namespace {

const EventChestsSaleConfig& Settings() { return AppManager::configManager->Get<EventChestsSaleConfig>(); }

std::string ChestId(const EventChestsSaleConfig& config, int index) {
    return fmt::format("{}_{}", config.productPrefix, index);
}

}  // namespace

MarketProducts LocationEventChestsSale::Products() {
    MarketProducts chests;
    for (int i = 0; i < Settings().numProducts; ++i) {
        chests.push_back(AppManager::purchaseManager->TryGetProduct(ChestId(Settings(), i)));
        if (!chests.back()) throw DataError("Product " + ChestId(Settings(), i) + " not found");
    }
    return chests;
}

void LocationEventChestsSale::OnPlay() {
    const MarketProducts chests = Products();
    for (MarketProduct* chest : chests) chest->orbType = Game::OrbType::LocationEventOrb;
    const auto free = std::ranges::find_if(chests, [](const MarketProduct* chest) { return chest->price.IsZero(); });
    if (free == chests.end()) throw DataError("Free product not found");

    // The table may have had a longer wait when the last one was taken.
    const IServerTimeProvider& server = AppManager::timeSyncManager->Provider();
    if (const ServerMoment latest = server.Time() + Settings().freeProductTimeout;
        server.IsKnown() && State().nextFreeProductTime > latest)
        Change().nextFreeProductTime = latest;

    const auto onBought = [this, freeId = (*free)->Id()](const IProduct& product) {
        if (product.Id() != freeId) return;
        Change().nextFreeProductTime = AppManager::timeSyncManager->Provider().Time() + Settings().freeProductTimeout;
    };
    whilePlaying += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe(onBought);
}

// The chests hold the money of the island's shop.
bool LocationEventChestsSale::IsOfUse() const {
    const LiveEvent* event = AppManager::locationEventManager->CurrentEvent();
    return !event || AppManager::locationEventShopRewardsManager->GetCheapestProduct(event->GetId());
}

SaleProducts LocationEventChestsSale::GenerateProducts() {
    return {{Settings().fakeProductId, Settings().fakeProductId}};
}

void LocationEventChestsSale::CheckProducts(SaleCheck& check) const {
    check.Product(check.chests.fakeProductId);
    int freeCount = 0;
    for (int i = 0; i < check.chests.numProducts; ++i)
        if (const MarketProduct* chest = check.Product(ChestId(check.chests, i))) freeCount += chest->price.IsZero();
    if (freeCount != 1) check.problems.Add("Exactly one of the island's chests must be free");
}

std::unique_ptr<Sale> Offers::Chests(const SaleForm& form) { return std::make_unique<LocationEventChestsSale>(form); }

}  // namespace App
