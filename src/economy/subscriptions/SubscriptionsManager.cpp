#include "economy/subscriptions/SubscriptionsManager.h"

#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "economy/market/MarketManager.h"
#include "economy/payments/PaymentSystem.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/tables/CsvReader.h"
#include "game/data/StageUtils.h"
#include "game/stage/GameStageController.h"

using namespace Orvalib;
using Game::GameStageController;
using std::chrono::days;

namespace App {
namespace {

constexpr const char* logTag = "<color=orange>[Subs]</color>";
constexpr int defaultDays = 30;
constexpr int mostFirstRewards = 1000;
constexpr int theEnd = 1'000'000;  // stands among the days for the end reward

PKey Slot() { return PKey::Create("subscriptions", PKey::Type::Game); }

int DayOf(const SubscriptionStatus& status, const UtcDateTime& time) {
    return static_cast<int>((time.Date() - status.boughtDateTime.Date()).count());
}

// The table may have changed since the purchase.
int LastDay(const SubscriptionStatus& status) { return DayOf(status, status.expireDateTime); }

// False while this content lacks what was sold, and for an old save also its row.
bool CanPay(const SubscriptionStatus& status) {
    const SubscriptionTerms& terms = status.terms;
    return terms.days > 0 &&
           std::ranges::all_of(std::array{&terms.instantFirstReward, &terms.everyDayReward, &terms.endReward},
                               [](const auto* reward) { return !*reward || IsKnown((*reward)->entities); });
}

SubscriptionDebt DebtOf(const SubscriptionStatus& status) {
    SubscriptionDebt debt{.firstRewards = status.firstRewardsOwed};
    for (const int day : status.checkedInDays) debt.days.push_back(day);
    return debt;
}

}  // namespace

APP_MODULE(SubscriptionsManager, subscriptions, marketManager, payment, timeSyncManager)

SubscriptionDebt SubscriptionDebt::Without(const SubscriptionDebt& other) const {
    SubscriptionDebt rest{days, firstRewards - other.firstRewards};
    for (const int day : other.days) std::erase(rest.days, day);
    return rest;
}

void AggregatedReward::Add(std::shared_ptr<MarketProduct> product) {
    resourcesPack = resourcesPack + product->resources;
    entities.Add(product->entities);
    productList.push_back(std::move(product));
}

int AggregatedReward::Gems() const {
    const int* gems = resourcesPack.Find(CurrencyType::Gem);
    return gems ? *gems : 0;
}

// ---- Buying ----

bool SubscriptionsManager::TryBuySubscription(std::string_view subscriptionsName) {
    MarketProduct* product = AppManager::purchaseManager->TryGetProduct(subscriptionsName);
    if (!product) LogError("No subs named {}!", subscriptionsName);
    else if (!product->isSubscription)
        LogError("{} is not a subscription! Bad MarketProduct config", subscriptionsName);
    else AppManager::purchaseManager->BuyProduct(*product);
    return product && product->isSubscription;
}

SubscriptionTerms SubscriptionsManager::TermsOf(std::string_view name) const {
    const SubscriptionConfig* config = TryGetSubscriptionConfig(name);
    if (!config) return {};
    const auto goodsOf = [](const std::string& productId) {
        const MarketProduct* product = AppManager::purchaseManager->TryGetProduct(productId);
        return product ? std::optional<ProductGoods>(*product) : std::nullopt;
    };
    return {config->days, goodsOf(config->instantFirstReward), goodsOf(config->everyDayReward),
            goodsOf(config->endReward)};
}

void SubscriptionsManager::OnSubscriptionBought(const std::string& subscriptionName, SubscriptionTerms terms) {
    AppManager::timeSyncManager->SetEnabled(this, true);
    const int daysLeft = IsSubscriptionActive(subscriptionName) ? GetDaysLeft(subscriptionName) : 0;
    SubscriptionStatus& status = state.statusMap[subscriptionName];
    status.terms = terms.days > 0 ? std::move(terms) : TermsOf(subscriptionName);
    if (status.terms.days == 0) LogError("Can't find config for {}, default expire in 30 days", subscriptionName);
    else status.terms.days += daysLeft;  // who has paid twice gets all of both
    status.isActive = true;
    status.boughtDateTime = {};
    ++status.firstRewardsOwed;
    Save();

    if (CanPay(status)) ShowClaimDialog({.subscriptionName = subscriptionName, .debt = {.firstRewards = 1}});
    CheckTime();
    LogInfo("{} Subs bought {}", logTag, subscriptionName);
}

// ---- Day by day ----

UtcDateTime SubscriptionsManager::Now() {
    const IServerTimeProvider& server = AppManager::timeSyncManager->Provider();
    return {TimeTools::FromUnixMilliseconds(server.IsUpToDate() ? server.Time().value : clocks.unixTime.value)};
}

UnixMoment SubscriptionsManager::NextDay() {
    const UtcDateTime now = Now();
    return TimeTools::Now() + (now.Date() + days(1) - now.value).count();
}

// Dates what was bought, and checks in the day. The server may have told its time long ago, or only in the middle of a
// visit.
void SubscriptionsManager::CheckTime() {
    const IServerTimeProvider& server = AppManager::timeSyncManager->Provider();
    if (!server.IsUpToDate() || !server.IsActive()) return;
    const UtcDateTime today{Now().Date()};
    bool changed = false;
    for (auto [name, status] : state.statusMap) {
        if (!status.HasBegun()) {
            Begin(status);
            changed = true;
        }
        const auto checkIn = [&](int day) {
            if (status.pastDays.Contains(day)) return;
            status.pastDays.Add(day);
            status.checkedInDays.Add(day);
            LogInfo("{} Day {} checkIn for {}", logTag, day, name);
            changed = true;
        };
        // Who bought it while the clock was ahead comes on days before the purchase. They count too, up to what was
        // sold.
        const int day = DayOf(status, today), lastDay = LastDay(status);
        if (day <= lastDay && status.pastDays.Count() <= lastDay) checkIn(day);
        if (day >= lastDay) checkIn(theEnd);
    }
    changed |= std::exchange(state.lastCheckedInDay, today) != today;
    if (!changed) return;
    Save();
    CheckRewardsForClaim();
}

void SubscriptionsManager::Begin(SubscriptionStatus& status) const {
    status.boughtDateTime = Now();
    status.expireDateTime = {status.boughtDateTime.value +
                             days(status.terms.days > 0 ? status.terms.days : defaultDays)};
    status.pastDays.Clear();
    if (state.lastCheckedInDay.Date() == status.boughtDateTime.Date()) status.pastDays.Add(0);
}

// What this content does not know goes on waiting.
void SubscriptionsManager::CheckRewardsForClaim() {
    if (!GameStageController::IsWorldActive() || !Game::StageUtils::IsGarden()) return;
    std::vector<SubscriptionClaim> claims;
    for (const auto [name, status] : state.statusMap)
        if (SubscriptionDebt debt = Unclaimed(name); debt && CanPay(status))
            claims.push_back({.subscriptionName = name, .debt = std::move(debt)});
    for (SubscriptionClaim& claim : claims) ShowClaimDialog(std::move(claim));
}

// What is owed, less what waits in a dialog already.
SubscriptionDebt SubscriptionsManager::Unclaimed(const std::string& name) const {
    SubscriptionDebt debt = DebtOf(*state.statusMap.Find(name));
    for (const auto& shown : shownClaims) {
        const auto waiting = shown.lock();
        if (waiting && !waiting->isClaimed && waiting->subscriptionName == name) debt = debt.Without(waiting->debt);
    }
    return debt;
}

void SubscriptionsManager::ShowClaimDialog(SubscriptionClaim claim) {
    const SubscriptionStatus& status = *TryGetSubscriptionStatus(claim.subscriptionName);
    claim.isLastReward = DaysLeft(status) == 0;
    const auto add = [&](const std::optional<ProductGoods>& reward) {
        if (reward) claim.aggregatedReward.Add(std::make_shared<MarketProduct>(*reward));
    };
    for (int count = 0; count < claim.debt.firstRewards; ++count) add(status.terms.instantFirstReward);
    for (const int day : claim.debt.days)
        add(day <= LastDay(status) ? status.terms.everyDayReward : status.terms.endReward);
    if (claim.aggregatedReward.productList.empty()) return ClaimReward(claim);

    const auto shown = std::make_shared<SubscriptionClaim>(std::move(claim));
    std::erase_if(shownClaims, [](const auto& earlier) { return earlier.expired(); });
    shownClaims.push_back(shown);
    ClaimEvent.Raise(shown);
}

void SubscriptionsManager::ClaimReward(SubscriptionClaim& claim) {
    if (std::exchange(claim.isClaimed, true)) return;
    if (SubscriptionStatus* status = state.statusMap.Find(claim.subscriptionName)) {
        status->firstRewardsOwed -= claim.debt.firstRewards;
        for (const int day : claim.debt.days) status->checkedInDays.Remove(day);
        Save();
    }
    for (const auto& product : claim.aggregatedReward.productList) {
        const Contribution gift = product->free.Hold(true, &claim);
        AppManager::purchaseManager->BuyProduct(product);
    }
    LogInfo("{} Rewards claimed", logTag);
}

void SubscriptionsManager::SetSubscriptionExpired(std::string_view name) {
    if (state.statusMap.Remove(name)) Save();
}

// ---- Questions ----

std::vector<std::string> SubscriptionsManager::GetAllSubscriptions() const {
    std::vector<std::string> names;
    for (const MarketProduct* product : AppManager::purchaseManager->GetAllSubscriptions())
        if (product->IsStillOffered()) names.push_back(product->Id());
    return names;
}

const SubscriptionStatus* SubscriptionsManager::TryGetSubscriptionStatus(std::string_view name) const {
    const SubscriptionStatus* status = state.statusMap.Find(name);
    return status && (DaysLeft(*status) > 0 || DebtOf(*status)) ? status : nullptr;
}

bool SubscriptionsManager::IsSubscriptionActive(std::string_view productId) const {
    const SubscriptionStatus* status = TryGetSubscriptionStatus(productId);
    return status && status->isActive;
}

int SubscriptionsManager::GetDaysLeft(std::string_view name) const {
    const SubscriptionStatus* status = TryGetSubscriptionStatus(name);
    return status ? DaysLeft(*status) : TermsOf(name).days;
}

int SubscriptionsManager::DaysLeft(const SubscriptionStatus& status) const {
    if (!status.HasBegun()) return status.terms.days;
    const int today = std::max(0, DayOf(status, state.lastCheckedInDay)), lastDay = LastDay(status);
    return std::max(0, std::min(lastDay - today, lastDay + 1 - status.pastDays.Count()));
}

AggregatedReward SubscriptionsManager::GetAggregatedRewardLeft(std::string_view name) const {
    const SubscriptionStatus* status = TryGetSubscriptionStatus(name);
    const SubscriptionTerms terms = status ? status->terms : TermsOf(name);
    AggregatedReward left;
    if (!terms.everyDayReward) return left;
    const auto reward = std::make_shared<MarketProduct>(*terms.everyDayReward);
    for (int day = 0; day < GetDaysLeft(name); ++day) left.Add(reward);
    return left;
}

AggregatedReward SubscriptionsManager::GetAggregatedReward(const std::vector<std::string>& productIds) {
    AggregatedReward reward;
    for (const std::string& id : productIds)
        if (MarketProduct* product = AppManager::purchaseManager->TryGetProduct(id))
            reward.Add(product->shared_from_this());
    return reward;
}

// ---- The module ----

void SubscriptionsManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<SubscriptionConfig>(csv, asset)) configsMap[row.id] = row;
}

Routine SubscriptionsManager::Init() {
    PersistenceManager::TryLoad(state, Slot());
    const std::chrono::milliseconds leaps(std::exchange(state.leaps, 0));
    state.lastCheckedInDay.value += leaps;
    for (auto [name, status] : state.statusMap) {
        for (int day = std::min(std::exchange(status.latestDay, -1), LastDay(status)); day >= 0; --day)
            status.pastDays.Add(day);
        SavedNumbers(Slot()).Bound(status.firstRewardsOwed, "firstRewardsOwed", 0, mostFirstRewards);
        const SubscriptionTerms today = TermsOf(name);
        if (status.terms.days == 0) status.terms = today;
        // Who bought it while the table had fewer days gets those of today, too.
        status.terms.days = std::max(status.terms.days, today.days);
        if (!status.HasBegun()) continue;
        status.boughtDateTime.value += leaps;
        status.expireDateTime.value =
            std::max(status.expireDateTime.value + leaps, status.boughtDateTime.value + days(status.terms.days));
    }
    IServerTimeProvider& server = AppManager::timeSyncManager->Provider();
    listening += server.TimeUpdatedEvent.Subscribe([this] { CheckTime(); });
    listening += server.ActiveChangeEvent.Subscribe([this](bool) { CheckTime(); });
    listening += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { CheckRewardsForClaim(); });
    AppManager::timeSyncManager->SetEnabled(this, true);
    CheckTime();
    return BaseAppModule::Init();
}

void SubscriptionsManager::Save() const { PersistenceManager::Save(state, Slot(), true); }

}  // namespace App
