#pragma once

#include "app/assets/AssetType.h"
#include "events/EventConfigManager.h"
#include "events/KnownRows.h"
#include "framework/persistence/ModuleWithState.h"

namespace App {

// A row of "LocationEventProgressRewardsCSV".
struct LocationEventProgressRewardConfig {
    std::string eventId;
    int id = 0;
    std::string dropFormula;
    float progress = 0;  // the share of the shop's purchases at which it is given

    FIELDS(LocationEventProgressRewardConfig, eventId, id, dropFormula, progress)
};

struct LocationEventProgressState {
    struct EventState {
        OrderedSet<int> progressRewardsClaimed;  // by the numbers of `rewards`
        KnownRows rewards;

        FIELDS(EventState, progressRewardsClaimed, UnlessDefault(rewards))
    };
    OrderedMap<std::string, EventState> progressRewardsClaimedMap;

    FIELDS(LocationEventProgressState, progressRewardsClaimedMap)
};

// The rewards for buying out an island's shop. Each is given once: by the purchase that reaches it or, when the shop
// has lost prizes, when the player comes back to the game or the event ends.
class LocationEventProgressRewardsManager : public Orvalib::ModuleWithState<LocationEventProgressState>,
                                            public Orvalib::TablesUser {
public:
    using Config = LocationEventProgressRewardConfig;

    LocationEventProgressRewardsManager() : ModuleWithState("LocationEventProgressRewards") {
        UseTables(AssetType::LocationEventProgressRewardsCSV, &LocationEventProgressRewardsManager::AddTable);
    }

    std::vector<const Config*> GetProgressRewardConfigs(std::string_view eventId) const;
    bool IsProgressRewardClaimed(const Config& reward) const;
    void ClaimProgressRewards(std::string_view eventId);  // all that are reached
    bool TryClaimProgressReward(const Config& reward);
    void ResetProgress() { Change() = {}; }

    Event<const Config&> RewardClaimEvent;

    Routine Init() override;

private:
    void AddTable(std::string_view csv, std::string_view asset);
    int NumberOf(const Config& reward) const {
        return OfEvent(Saved().progressRewardsClaimedMap, reward.eventId).rewards.NumberOf(reward.id);
    }

    OrderedMap<std::string, OrderedMap<int, Config>> progressConfigsMap;
};

}  // namespace App
