#pragma once

#include "app/assets/AssetType.h"
#include "economy/purchases/MarketProduct.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/DateTimeText.h"

namespace App {

// A row of `subscriptions` in content/tables/market.yaml. The rewards are ids of catalogue products.
struct SubscriptionConfig {
    std::string id;
    int days = 0;
    std::string instantFirstReward, everyDayReward, endReward;

    FIELDS(SubscriptionConfig, id, days, instantFirstReward, everyDayReward, endReward)
};

// A subscription that the player has bought. Days are those of UTC, counted from 0 for the day of the purchase.
struct SubscriptionStatus {
    // False until the server has told its time after the purchase. Only then are the dates set.
    bool HasBegun() const { return boughtDateTime != Orvalib::UtcDateTime(); }

    bool isActive = false;
    Orvalib::UtcDateTime boughtDateTime, expireDateTime;
    OrderedSet<int> checkedInDays;  // they are still to be paid
    OrderedSet<int> pastDays;       // none of them is checked in again
    int latestDay = -1;             // in a save of an earlier release, the last of its past days
    int firstRewardsOwed = 0;
    SubscriptionTerms terms;  // as it was sold; none if it was sold while the table lacked its row

    FIELDS(SubscriptionStatus, isActive, boughtDateTime, expireDateTime, Named("CheckedInDays", checkedInDays),
           pastDays, UnlessDefault(latestDay), firstRewardsOwed, UnlessDefault(terms))
};

struct SubscriptionsStatus {
    Orvalib::UtcDateTime lastCheckedInDay;
    std::int64_t leaps = 0;  // in a save of an earlier release, the milliseconds by which its dates are too early
    OrderedMap<std::string, SubscriptionStatus> statusMap;

    FIELDS(SubscriptionsStatus, lastCheckedInDay, UnlessDefault(leaps), statusMap)
};

// Several products, and what they hold together.
struct AggregatedReward {
    void Add(std::shared_ptr<MarketProduct> product);
    int Gems() const;

    Game::ResourcesPack resourcesPack;
    Game::EntitiesListDescription entities;
    std::vector<std::shared_ptr<MarketProduct>> productList;
};

// What a subscription owes: rewards for days, and rewards for purchases.
struct SubscriptionDebt {
    std::vector<int> days;
    int firstRewards = 0;

    explicit operator bool() const { return !days.empty() || firstRewards > 0; }
    SubscriptionDebt Without(const SubscriptionDebt& other) const;
};

// A debt that is offered to the player. It stays in the save until it is paid; a claim that is dropped unpaid is made
// again at the next visit of the garden.
struct SubscriptionClaim {
    std::string subscriptionName;
    AggregatedReward aggregatedReward;
    bool isLastReward = false;

    SubscriptionDebt debt;
    bool isClaimed = false;
};

// Subscriptions pay at their purchase, for each day on which the player comes, and on their last day. The days are
// those of the server's clock, and what they bring is handed over in the garden. All comes as it was sold: neither the
// tables nor the switch `Subscriptions` change what somebody has bought.
class SubscriptionsManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    SubscriptionsManager() { UseTables(AssetType::SubscriptionsConfig, &SubscriptionsManager::AddTable); }

    bool TryBuySubscription(std::string_view subscriptionsName);
    // Without terms, those of today hold.
    void OnSubscriptionBought(const std::string& subscriptionName, SubscriptionTerms terms = {});
    SubscriptionTerms TermsOf(std::string_view name) const;  // those of today; none without a row

    // Asks for the reward dialog, which then calls ClaimReward.
    Event<const std::shared_ptr<SubscriptionClaim>&> ClaimEvent;
    // Pays the claim, only once.
    void ClaimReward(SubscriptionClaim& claim);
    void SetSubscriptionExpired(std::string_view name);

    std::vector<std::string> GetAllSubscriptions() const;  // that are on sale
    const SubscriptionConfig* TryGetSubscriptionConfig(std::string_view name) const { return configsMap.Find(name); }
    // None after its last day, as soon as it owes nothing.
    const SubscriptionStatus* TryGetSubscriptionStatus(std::string_view name) const;
    bool IsSubscriptionActive(std::string_view productId) const;
    // The days that are left; the full duration for a subscription that is not bought.
    int GetDaysLeft(std::string_view name) const;
    // The sum of the daily rewards of the days that are left.
    AggregatedReward GetAggregatedRewardLeft(std::string_view name) const;
    // Ids that the catalogue lacks are skipped.
    static AggregatedReward GetAggregatedReward(const std::vector<std::string>& productIds);

    // The server's time, or the device's until the server has told its own.
    static Orvalib::UtcDateTime Now();
    static UnixMoment NextDay();  // when the next day begins, by the device's clock

    Routine Init() override;

private:
    void AddTable(std::string_view csv, std::string_view asset);
    void CheckTime();
    int DaysLeft(const SubscriptionStatus& status) const;
    void Begin(SubscriptionStatus& status) const;
    void CheckRewardsForClaim();
    SubscriptionDebt Unclaimed(const std::string& name) const;
    void ShowClaimDialog(SubscriptionClaim claim);
    void Save() const;

    OrderedMap<std::string, SubscriptionConfig> configsMap;
    SubscriptionsStatus state;
    std::vector<std::weak_ptr<SubscriptionClaim>> shownClaims;
    Subscriptions listening;
};

}  // namespace App
