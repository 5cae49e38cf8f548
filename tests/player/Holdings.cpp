#include "tests/player/Holdings.h"

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/rewards/RewardsManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "game/actions/GameEvent.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/MistLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/EntityDescription.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "tests/driver/RunningWorld.h"

using namespace App;
using namespace Game;

namespace {

bool IsExplored(const GameEntity& thing) {
    if (!thing.description.InLayer()) return true;
    const Cell cell = thing.layerInteraction->SnapTarget();
    const MistGenerator* mist = World().mistLayer->TryGetMistGeneratorByCell(cell);
    const CellTerrainModel* ground = World().terrainLayer->GetCell(cell);
    return (!mist || mist->opened) && (!ground || !ground->IsLocked());
}

// What drifts by or is on offer was never the player's. What is used up vanishes once no dialog holds the world up.
bool IsOwned(const GameEntity& thing) {
    const EntityDescription& kind = thing.description;
    const bool isUsedUp = kind.emptyStorageDestroyer && kind.manufactures.IsEmpty() &&
                          std::ranges::all_of(World().storehouseController->GetSources(thing), &IEntitySource::IsEmpty);
    return !kind.fluffy && !isUsedUp && !World().Get<DoubleMergeContainerController>()->IsOnOffer(thing.id);
}

// Those that have been on the board are entities still, and are counted as such.
void CountContents(const Storehouse& storehouse, OrderedMap<EntityType, int>& things) {
    const GameEntity& holder = *storehouse.entity;
    if (!IsOwned(holder) || !holder.description.manufactures.IsEmpty() || !IsExplored(holder)) return;
    for (const auto [nameHash, storage] : storehouse.storageMap)
        for (const EntityPack& pack : storage.content)
            for (const LazyEntity& item : pack) things[item.type] += item.id.empty();
}

// That in the land, and of that in the air as much as the land can still take: a load lets sparks land or fade at once.
int CountHeal() {
    int spent = 0, needed = 0, flying = 0;
    for (const auto [cell, ground] : World().terrainLayer->GetAllCells()) {
        spent += ground.healSpent;
        if (!ground.superDry && !ground.isDecorative && !World().mistController->IsMisted(cell))
            needed += ground.HealLeft();
    }
    for (const HealPower* spark : World().healPowerController->GetItems()) flying += spark->healAmountLeft;
    return spent + std::min(flying, needed);
}

// What a won level has not handed out yet counts where the next start would put it.
void CountOwedByLevel(Holdings& holdings) {
    const OwedRewards& owed = AppManager::rewards->GetOwed();
    for (const OwedReward& reward : owed.rewards) {
        if (reward.taken) continue;
        if (reward.deposit && AppManager::timeChests->NewDepositsAvailable()) ++holdings.counts["time chests"];
        else holdings.counts["owed " + reward.entity.ToString()] += reward.amount;
    }
    for (const auto [currency, amount] : owed.money) {
        const int room = std::max(0, amount - AppManager::currency->GetRemains(currency, amount));
        holdings.counts["purse " + currency] += room;
    }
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
    for (const GameEntity* entity : World().contentLayer->GetEntities()) things[entity->Type()] += IsOwned(*entity);
    World().storehouseController->ForEach([&](const Storehouse& storehouse) { CountContents(storehouse, things); });

    Holdings holdings;
    for (const auto [type, count] : things) holdings.counts["thing " + type.ToString()] = count;
    holdings.counts.Remove("thing HealPower");
    holdings.counts["heal"] = CountHeal();
    for (const MistGenerator* mist : World().mistController->GetItems())
        holdings.counts["mist " + mist->name] = mist->opened;
    if (const GameQuestController* quests = GameQuestController::Current())
        for (const GameQuest* quest : quests->GetActiveQuests()) {
            const bool isRecounted = GameEvent::Find(quest->data.action)->changesElsewhere;  // by each load
            holdings.counts["quest " + quest->UID().ToString()] = 1 + (isRecounted ? 0 : quest->Progress());
        }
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
        holdings.counts["wins " + id] = level.winsCount + level.stageWinsCount;
    holdings.counts["time chests"] = AppManager::timeChests->DepositsCount();
    CountOwedByLevel(holdings);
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

Holdings::Changes Holdings::ChangesTo(const Holdings& later) const {
    Changes changes;
    for (const auto [name, count] : counts)
        if (later.Of(name) != count) changes.push_back({name, count, later.Of(name)});
    for (const auto [name, count] : later.counts)
        if (count != 0 && !counts.Contains(name)) changes.push_back({name, 0, count});
    return changes;
}

std::string Holdings::Tell(const Changes& changes) {
    std::vector<std::string> words;
    for (const auto& [name, from, to] : changes) words.push_back(fmt::format("{} {} -> {}", name, from, to));
    return fmt::to_string(fmt::join(words, ", "));
}
