#include "tests/player/Holdings.h"

#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "economy/wallet/CurrencyManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "game/core/GameContentLayer.h"
#include "game/data/EntityDescription.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/quests/GameQuestController.h"
#include "tests/driver/RunningWorld.h"

using namespace App;
using namespace Game;

namespace {

// Those that have been on the board are entities still, and are counted as such.
void CountContents(const Storehouse& storehouse, OrderedMap<EntityType, int>& things) {
    const GameEntity& holder = *storehouse.entity;
    if (!holder.description.manufactures.IsEmpty() || World().mistController->IsMisted(holder.GetCell())) return;
    for (const auto [nameHash, storage] : storehouse.storageMap)
        for (const EntityPack& pack : storage.content)
            for (const LazyEntity& item : pack) things[item.type] += item.id.empty();
}

void CountEvent(const std::string& id, Holdings& holdings) {
    const BattlePassManager& pass = *AppManager::battlePass;
    holdings.counts["prizes " + id] = AppManager::locationEventShopRewardsManager->GetProductsBoughtAmount(id);
    if (!pass.IsEventSupported(id)) return;
    holdings.counts["points " + id] = AppManager::eventExperience->GetExperience(id);
    holdings.counts["ticket " + id] = pass.IsEventPremium(id);
    for (int stage = 0; stage <= pass.GetMaxStage(id); ++stage)
        for (const bool premium : {false, true})
            holdings.counts["gifts " + id] += pass.GetRewardState(id, stage, premium) == RewardState::Claimed;
}

}  // namespace

Holdings Holdings::OfWorld() {
    OrderedMap<EntityType, int> things;
    for (const GameEntity* entity : World().contentLayer->GetEntities()) ++things[entity->Type()];
    World().storehouseController->ForEach([&](const Storehouse& storehouse) { CountContents(storehouse, things); });

    Holdings holdings;
    for (const auto [type, count] : things) holdings.counts["thing " + type.ToString()] = count;
    for (const MistGenerator* mist : World().mistController->GetItems())
        holdings.counts["mist " + mist->name] = mist->opened;
    if (const GameQuestController* quests = GameQuestController::Current())
        for (const GameQuest* quest : quests->GetActiveQuests())
            holdings.counts["quest " + quest->UID().ToString()] = 1 + quest->Progress();
    return holdings;
}

Holdings Holdings::OfProfile() {
    using enum ProfileManager::RewardSource;
    Holdings holdings;
    for (const auto [id, config] : AppManager::currency->configs)
        holdings.counts["purse " + id] = AppManager::currency->GetAmount(id);
    for (const auto source : {Level, LevelExtra, LocationEvent})
        for (const auto [type, count] : AppManager::profile->GetRewardsListBySource(source))
            holdings.counts["owed " + type.ToString()] += count;
    for (const auto& [id, level] : AppManager::profile->State().levelsMetaData)
        holdings.counts["wins " + id] = level.winsCount;
    holdings.counts["time chests"] = AppManager::timeChests->DepositsCount();
    holdings.counts["daily gifts"] = AppManager::dailyRewardsManager->DaysPassed();
    for (const std::string& name : AppManager::subscriptions->GetAllSubscriptions())
        holdings.counts["subscription " + name] = AppManager::subscriptions->IsSubscriptionActive(name);
    for (const auto& event : AppManager::events->GetEventInfos()) CountEvent(event->GetId(), holdings);
    return holdings;
}

int Holdings::Of(std::string_view name) const {
    const int* count = counts.Find(name);
    return count ? *count : 0;
}

int Holdings::SumOf(std::string_view prefix) const {
    int sum = 0;
    for (const auto [name, count] : counts) sum += name.starts_with(prefix) ? count : 0;
    return sum;
}

std::vector<std::string> Holdings::ChangesTo(const Holdings& later) const {
    std::vector<std::string> changes;
    for (const auto [name, count] : counts)
        if (later.Of(name) != count) changes.push_back(fmt::format("{} {} -> {}", name, count, later.Of(name)));
    for (const auto [name, count] : later.counts)
        if (count != 0 && !counts.Contains(name)) changes.push_back(fmt::format("{} 0 -> {}", name, count));
    return changes;
}
