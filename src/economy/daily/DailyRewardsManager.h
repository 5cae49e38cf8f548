#pragma once

#include "app/assets/AssetType.h"
#include "economy/daily/DailyRewardCards.h"
#include "framework/persistence/ModuleWithState.h"

namespace App {

class BaseTabModule;

// A gift for each day, in a tab of the market. The next one opens a fixed time after a claim, by the device's clock,
// and then waits: who stays away loses none. A claimed gift falls into the garden as a chest.
class DailyRewardsManager : public Orvalib::ModuleWithState<DailyRewardsProgress>, public Orvalib::TablesUser {
public:
    DailyRewardsManager() : ModuleWithState("dailryRewardProgress") {
        UseTables(AssetType::DailyRewards, &DailyRewardsManager::AddTable);
    }

    DailyRewardsPack GetDailyRewardsPack() const { return cardsGenerator.GeneratePack(); }
    const DailyRewardsConfig& CurrentConfig() const { return cardsGenerator.currentConfig; }
    int DaysPassed() const { return Saved().daysPassed; }
    bool IsClaimAvailable() const { return !isRewardInProgress; }
    std::int64_t TimeToOpening() const;  // milliseconds
    std::int64_t FullWait() const;       // from a claim to the opening of the gift that is due now
    // The share of the wait that is left: 1 after a claim, 0 at the opening, above 1 in the gap between two chains.
    float GetNextRewardOpenProgress() const;

    // Claims the day that is due; any other day is an error. The time is not checked, because only an open card offers
    // the claim.
    void TryClaimReward(int day);

    // Sets the time until the next gift. Used by the lesson on gifts and by the cheats.
    void SetRewardTimer(std::int64_t milliseconds);
    void SetDayTimer(int day);

    Event<int, const Game::Rewards&> RewardClaimEvent;  // with the day that was claimed
    // Carries cards that replace those of the same id, and whether all other cards are to be removed.
    Event<const DailyRewardsPack&, bool> ViewUpdatedEvent;
    Event<const DailyRewardsPack&> ViewSetEvent;      // a whole new strip
    Event<const DailyRewardsPack&> DataChangedEvent;  // the cards after a claim, before the views show them

    // Replaces the previous table. Throws DataError, and keeps the previous one, when a day has two rows.
    void AddTable(std::string_view csv, std::string_view asset);
    void Validate() const;

    void Prepare() override;
    Routine Init() override;

private:
    static constexpr double DELAY_BEFORE_WEEK_UPDATE = 1.25;  // seconds

    void ClaimReward(int day);
    void UpdateData();
    Routine ShowNextGroup();
    void InitState();
    Routine TrackProgress();
    void SetRewardInProgress(bool value);

    DailyRewardCardsGenerator cardsGenerator{Saved()};
    Ref<BaseTabModule> dailyRewardsModule;
    bool isRewardInProgress = true;  // the day now due still waits for its time
    bool isRewardOnTimeOut = false;  // that wait includes the gap between two chains
};

}  // namespace App
