#include "events/location/LocationEventProgressRewardsManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/rewards/Delivery.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "framework/tables/CsvReader.h"
#include "game/data/TechEntities.h"

using namespace Game;
using namespace Orvalib;

namespace App {

using Config = LocationEventProgressRewardConfig;

APP_MODULE(LocationEventProgressRewardsManager, locationEventProgressRewardsManager, resourceProvider)

std::vector<const Config*> LocationEventProgressRewardsManager::GetProgressRewardConfigs(
    std::string_view eventId) const {
    std::vector<const Config*> rewards;
    for (const auto [id, reward] : OfEvent(progressConfigsMap, eventId)) rewards.push_back(&reward);
    return rewards;
}

bool LocationEventProgressRewardsManager::IsProgressRewardClaimed(const Config& reward) const {
    return OfEvent(Saved().progressRewardsClaimedMap, reward.eventId).progressRewardsClaimed.Contains(NumberOf(reward));
}

void LocationEventProgressRewardsManager::ClaimProgressRewards(std::string_view eventId) {
    const float progress = AppManager::locationEventShopRewardsManager->GetProgress(eventId);
    for (const Config* reward : GetProgressRewardConfigs(eventId))
        if (reward->progress <= progress) TryClaimProgressReward(*reward);
}

bool LocationEventProgressRewardsManager::TryClaimProgressReward(const Config& reward) {
    if (IsProgressRewardClaimed(reward)) return false;
    const std::optional<DropFormula> formula = DropFormula::TryCreate(reward.dropFormula);
    const EntityTypeList things =
        AppManager::battlePass->SolveRewards(formula ? formula->GenerateResult() : EntityTypeList());
    DeliverThings(things, OrbType::LocationEventOrb);
    Change().progressRewardsClaimedMap[reward.eventId].progressRewardsClaimed.Add(NumberOf(reward));
    PVAnalyticsEvent(AEvent::eventReward, {{"id", reward.eventId}, {"item", things}, {"content", OAEventParameters()}})
        .Send();
    RewardClaimEvent.Raise(reward);
    return true;
}

void LocationEventProgressRewardsManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const Config& row : CsvReader::Read<Config>(csv, asset)) progressConfigsMap[row.eventId][row.id] = row;
}

// Every purchase counts, also one in a pause: the shop is open then, and its last purchase would never be made up for.
Routine LocationEventProgressRewardsManager::Init() {
    for (const auto [id, table] : progressConfigsMap) {
        KnownRows rewards = OfEvent(Saved().progressRewardsClaimedMap, id).rewards;
        if (rewards.Follow(GiftsOf(table))) Change().progressRewardsClaimedMap[id].rewards = std::move(rewards);
    }
    untilDestroyed += AppManager::locationEventShopRewardsManager->PurchaseEvent.Subscribe(
        [this](const std::string& eventId, int) { ClaimProgressRewards(eventId); });
    return BaseAppModule::Init();
}

}  // namespace App
