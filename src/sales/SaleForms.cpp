// Every form of every sale, with the conditions under which it starts.

#include "sales/SaleForms.h"

#include "app/config/Features.h"
#include "economy/purchases/MarketProduct.h"
#include "framework/utils/TimeTools.h"
#include "game/actions/GameEvent.h"
#include "sales/SaleConditions.h"
#include "sales/offers/Offers.h"

namespace App {
namespace {

using namespace When;
using namespace SaleId;
using Id = std::string_view;
using Orvalib::TimeTools::MINUTE;

SaleCondition MistRemoved(std::string mist) { return GameAction(Game::GameEvent::mist_removed, std::move(mist)); }
SaleCondition GiftClaimed() { return GameAction(Game::GameEvent::daily_reward_claimed); }
SaleCondition StarterPackShown() { return Any(MinTotalCount(StarterPack, 1), MinTotalCount(StarterPack2, 1)); }
SaleCondition OnceASession(Id id) { return SessionMaxCount(id, 1); }

// ---- Starter packs ----

SaleConditions StarterPackSale(Id id) {
    return List(Every(GiftClaimed(), MinSessionIndex(2), MistRemoved("MistGreenhouse_01")),
                Every(AllDragonsFellAsleep(), DayCount(1), MaxTotalCount(id, 4), MinSessionIndex(2)));
}

SaleConditions StarterPackSale_LowKey(Id id) {
    return List(Every(MistRemoved("MistGreenhouse_01"), DayCount(4), OnceASession(id)),
                Every(DayCount(4), OnceASession(id)));
}

SaleConditions TwoStarterPacks(Id id, const std::string& mistRequired, int minSessionNumber, bool needsGift) {
    const auto step = [&](SaleCondition mist) {
        SaleConditions all = List(Any(Every(std::move(mist), MinSessionIndex(2)),
                                      Every(AllDragonsFellAsleep(), MinSessionIndex(minSessionNumber))),
                                  MaxTotalCount(id, 4), DayCount(1), MistRemoved("MistGazebo_02"));
        if (needsGift) all.push_back(GiftClaimed());
        return Every(std::move(all));
    };
    return List(step(MistRemoved(mistRequired)), step(MistOpened(mistRequired, true)));
}

SaleConditions StarterPackSale2(Id id) { return TwoStarterPacks(id, "MistGreenhouse_02", 2, false); }
SaleConditions StarterPackSale3(Id id) { return TwoStarterPacks(id, "MistGreenhouse_04", 3, true); }

// ---- The premium terraces: the second waits for the first ----

SaleCondition IsStillMisted(Id id) {
    return Inverse(MistRemoved(id == PremiumTerritory_1 ? "PremiumA_01" : "PremiumB_01"));
}

SaleCondition IsWithinReach(Id id) {
    if (id == PremiumTerritory_1) return DragonForceRequired("PremiumA_01", 5);
    return Every(DragonForceRequired("PremiumB_01", 15), MistRemoved("PremiumA_01"));
}

SaleConditions PremiumTerritorySale(Id id) {
    return List(Every(IsStillMisted(id), MaxFreeHealedCells(0.3f), Inverse(SaleWasActivated(StarterPack, 3 * MINUTE)),
                      Inverse(SaleWasActivated(StarterPack2, 3 * MINUTE)), MinSessionNumber(2), DayCount(1),
                      StarterPackShown(), IsWithinReach(id), SessionMaxCountInSum(AllPremiumTerritory, 1)));
}

SaleConditions PremiumTerritorySale_Lowkey(Id id) {
    return List(Every(IsStillMisted(id), StarterPackShown(), IsWithinReach(id), OnceASession(id)));
}

// ---- Bundles ----

SaleConditions BundleSale(Id id, SaleCondition occasion) {
    return List(Every(std::move(occasion), Inverse(AnySaleWasActivated(MINUTE, id)), StarterPackShown(),
                      OnceASession(id), SessionMaxCountInSum(AllBundles, 2)));
}

SaleConditions BundleCoinsSale(Id id) { return BundleSale(id, CurrencyRanLow(CurrencyType::Coin)); }
SaleConditions BundleStoneSale(Id id) { return BundleSale(id, CurrencyRanLow(CurrencyType::Stone)); }
SaleConditions BundleKeepersSale(Id id) {
    return BundleSale(id,
                      IfTriggerIsNotActive(IfTriggerIsNotActive(AllDragonsFellAsleep(), StarterPack), StarterPack2));
}

SaleConditions HealOrbSale(Id id) {
    return List(Every(MistOpenedWithUnhealedLeftovers(), SessionMaxCountInSum(AllBundles, 2), OnceASession(id),
                      StarterPackShown()));
}

SaleConditions BundleCoinsSale_Lowkey(Id id) {
    return List(Any(StarterPackShown(), OnceASession(id)), OnceASession(id));
}

SaleConditions BundleStoneSale_Lowkey(Id id) {
    return List(Every(StarterPackShown(), MistRemoved("MistGreenhouse_04"), OnceASession(id)), OnceASession(id));
}

// The low-key form of both the keeper bundle and the dew bundle.
SaleConditions BundleSale_Lowkey(Id id) { return List(Every(StarterPackShown(), OnceASession(id)), OnceASession(id)); }

// ---- Keepers and chests ----

SaleConditions CreatureUpgradeSale(Id) { return List(Every(KeeperWasMerged(), StarterPackShown())); }

SaleConditions CreatureUpgradeSale_Lowkey(Id id) {
    return List(Any(Every(KeeperWasMergedOrAnythingCreated(), StarterPackShown(), OnceASession(id)),
                    Every(KeeperWasMerged(), StarterPackShown(), OnceASession(id))));
}

SaleConditions UniqueKeeperSale(Id) {
    return List(Every(FeatureToggle(Features::UniqueKeeperSale), KeeperIsMissing(), StarterPackShown(), DayCount(1)));
}

SaleConditions LocationEventChestsSale(Id) {
    return List(Every(LocationEventIsActive(), GameAction(Game::GameEvent::got_healed, {}, 24)));
}

using namespace Offers;

constexpr SaleForm forms[] = {
    {StarterPack, 1, OneStarterPack, StarterPackSale, "StarterPackSaleDialog"},
    {StarterPack, 2, PairOfStarterPacks, StarterPackSale2, "StarterPackSaleDialog2", 3},
    {StarterPack, 3, PairOfStarterPacks, StarterPackSale3, "StarterPackSaleDialog2", 2},
    {PremiumTerritory_1, 1, FirstTerritory, PremiumTerritorySale, "PremiumTerritory1SaleDialog"},
    {PremiumTerritory_2, 1, SecondTerritory, PremiumTerritorySale, "PremiumTerritory2SaleDialog"},
    {BundleCoins, 1, Coins, BundleCoinsSale, "BundleCoinsSaleDialog"},
    {BundleStone, 1, Stone, BundleStoneSale, "BundleStoneSaleDialog"},
    {BundleKeepers, 1, Keepers, BundleKeepersSale, "BundleKeepersSaleDialog"},
    {CreatureUpgrade, 1, Upgrade, CreatureUpgradeSale, "CreatureUpgradeSaleDialog"},
    {BundleHealOrb, 1, HealOrb, HealOrbSale, "BundleOrbSaleDialog"},
    {LocationEventChests,
     1,
     Chests,
     LocationEventChestsSale,
     "LocationEventChestsSaleDialog",
     {},
     Game::GameLevelType::EventLocation,
     true},
    {UniqueKeeper, 1, NewKeeper, UniqueKeeperSale, "UniqueKeeperSaleDialog"},

    // The low-key forms wait for no occasion, and come at most once in a session.
    {StarterPack, 4, OneStarterPack, StarterPackSale_LowKey, "StarterPackSaleDialog"},
    {PremiumTerritory_1, 4, FirstTerritory, PremiumTerritorySale_Lowkey, "PremiumTerritory1SaleDialog"},
    {PremiumTerritory_2, 4, SecondTerritory, PremiumTerritorySale_Lowkey, "PremiumTerritory2SaleDialog"},
    {BundleCoins, 4, Coins, BundleCoinsSale_Lowkey, "BundleCoinsSaleDialog"},
    {BundleStone, 4, Stone, BundleStoneSale_Lowkey, "BundleStoneSaleDialog"},
    {BundleKeepers, 4, Keepers, BundleSale_Lowkey, "BundleKeepersSaleDialog"},
    {BundleHealOrb, 4, HealOrb, BundleSale_Lowkey, "BundleOrbSaleDialog"},
    {CreatureUpgrade, 4, Upgrade, CreatureUpgradeSale_Lowkey, "CreatureUpgradeSaleDialog"},
};

}  // namespace

std::span<const SaleForm> SaleForm::All() { return forms; }

const MarketProduct* SaleCheck::Product(std::string_view id) {
    const auto found = std::ranges::find(catalogue, id, &MarketProduct::inGameId);
    if (found != catalogue.end()) return *found;
    problems.Add(fmt::format("Can't find the product {} for {}", id, source));
    return nullptr;
}

void SaleCheck::Offer(std::string_view actualId, std::string_view originalId, std::optional<int> discount) {
    const MarketProduct *actual = Product(actualId), *original = Product(originalId);
    if (!actual || !original) return;
    const int promised = discount.value_or(actual->discount);
    const double price = actual->configPrice.value.ToDouble(), full = original->configPrice.value.ToDouble();
    if (std::abs(100 * (full - price) - promised * full) > full)
        problems.Add(fmt::format("{} does not cost {}% less than {}", actualId, promised, originalId));
}

void SaleCheck::HoldsNoThings(std::string_view id) {
    filledBySale.Add(id);
    const MarketProduct* product = Product(id);
    if (product && !product->entities.IsEmpty())
        problems.Add(fmt::format("{} may hold no entities, for its sale brings them", id));
}

}  // namespace App
