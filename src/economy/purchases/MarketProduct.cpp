/*
 * Holds the rules of a catalogue product: whether it is offered, how it is named and described,
 * and how its limited stock refills. The stock has no timer; it is brought up to date whenever the
 * quantity is read, from the stored stamp and the current time. Delivery itself is passed on to
 * PurchaseHandlers.
 */
#include "economy/purchases/MarketProduct.h"

#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "economy/payments/Transaction.h"
#include "economy/purchases/PurchaseHandlers.h"
#include "framework/GameConfig.h"
#include "framework/localization/Loc.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/land/MistController.h"

using namespace Orvalib;

namespace App {

std::int64_t Refillable::Now() {
    return TimeTools::GetUnixMilliseconds(TimeTools::NowLocalDateTime()) / TimeTools::SECOND;
}

// The elapsed time divided by the period, rounded up. With a period of 60, 61 seconds give 2 and
// exactly 60 give 1. Before the start time the division already rounds towards zero, so nothing is
// added. A period of 0 returns early to avoid dividing by it.
std::int64_t Refillable::NextPeriodNumber() const {
    if (period <= 0) return 0;
    const std::int64_t elapsed = ElapsedFromStartTimeSecondsLocal();
    return elapsed / period + (elapsed % period > 0);
}

// With start 0, period 60 and time 120, the next refill is 120 and the last one 60, yet the
// running period began at 120; hence the special case.
std::int64_t Refillable::PeriodStart() const { return NextRefillTimeRemaining() == 0 ? Now() : LastRefillTime(); }

const std::string& BaseProduct::StoreId() const {
    return GameConfig::buildConfig.target == BuildTarget::android ? googlePlayId : appStoreId;
}

bool IsKnown(const Game::EntitiesListDescription& things) {
    return std::ranges::all_of(things.ToPlainList(),
                               [](Game::EntityType type) { return Game::EntityFactory::Current().ValidateType(type); });
}

bool MarketProduct::IsStillOffered() const {
    if (isSubscription && !AppManager::features->IsFeatureEnabled(Features::Subscriptions)) return false;
    // Without territories the check below would be true for an empty list and withdraw the
    // product.
    if (territories.empty() || !Game::GameManager::current) return true;
    return !std::ranges::all_of(territories, [](const std::string& name) {
        return Game::GameManager::current->mistController->IsMistRemoved(name);
    });
}

void MarketProduct::Apply() { PurchaseHandlers::Apply(*this); }

std::string MarketProduct::Name() const { return Loc::Str(loc.empty() ? "product_" + inGameId : loc); }

Game::EntityType MarketProduct::PreviewEntityType() const {
    return entities.IsEmpty() ? Game::EntityType() : (*entities.begin()).key;
}

int MarketProduct::AmountOf(std::string_view currency) const {
    const int* amount = resources.Find(currency);
    return amount ? *amount : 0;
}

int MarketProduct::GetQuantity() {
    CalculateActualQuantity();
    return refillableState.actualQuantity;
}

// A refill leaves the stamp as it is, so the stock stays full until a purchase moves it. A stamp
// in the future is pulled back without a refill. The event is raised only on a real change, so
// repeated reads stay silent.
void MarketProduct::CalculateActualQuantity() {
    auto& [stamp, quantity] = refillableState;
    const auto before = refillableState;
    if (stamp > Refillable::Now()) stamp = refillable.PeriodStart();  // the clock was ahead
    else if (Refillable::Now() >= stamp + refillable.period) quantity = refillable.maxQuantity;
    if (refillableState != before) StockChangedEvent.Raise();
}

void MarketProduct::TakeOneFromStock() {
    if (!IsRefillable() || GetQuantity() < 1) return;
    // The stamp is the period's start and not the time of purchase: buying at 130 with start 0 and
    // period 60 stores 120, so the refill comes at 180 and not at 190.
    refillableState = {refillable.PeriodStart(), refillableState.actualQuantity - 1};
    StockChangedEvent.Raise();
}

OAEventParameters MarketProduct::GetDescription() const {
    AnalyticsValue::List money;
    for (const auto [currency, count] : resources)
        money.emplace_back(AnalyticsValue::Record{"Pack", {{"type", currency}, {"count", count}}});
    return {{"entities", entities}, {"resources", money}, {"territories", territories}};
}

std::string MarketProduct::GetContentType() const {
    return entities.IsEmpty() && resources.Count() == 1 ? (*resources.begin()).key : "Pack";
}

std::shared_ptr<Transaction> MarketProduct::CreateTransaction() const {
    auto transaction = std::make_shared<Transaction>(inGameId);
    transaction->localPrice = price.value;
    transaction->currency = price.currencyString;
    transaction->productStoreId = StoreId();
    return transaction;
}

void MarketProduct::Validate() const {
    for (const auto [type, count] : entities) type.Validate("products." + inGameId);
}

}  // namespace App
