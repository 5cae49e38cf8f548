#include "economy/daily/DailyRewardsManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "economy/market/MarketManager.h"
#include "economy/rewards/RewardsManager.h"
#include "framework/persistence/SavedNumbers.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/TimeTools.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/PVAssert.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/notifications/NotificationManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "game/views/marks/ArrowPointersController.h"

using namespace Orvalib;
using namespace Game;

namespace App {
namespace {

constexpr int mostDays = 100'000;  // the search for a day's gift goes back through all of them

NotificationType NotificationFor(EntityRarity rarity) {
    switch (rarity) {
    case EntityRarity::Epic: return NotificationType::DailyRewardFinal;
    case EntityRarity::Uncommon: return NotificationType::DailyRewardSpecial;
    default: return NotificationType::DailyRewardAvailable;
    }
}

// In a full garden it comes in an orb. Among all that stands there, a hand shows where, as soon as there is room to
// open it. False if the chest could not be made.
bool SpawnChest(GameManager& world, EntityType chestType, const EntityTypeList& content) {
    constexpr float secondsToLook = 60;
    GameEntity* chest =
        world.Get<EntityContainerController>()->CreateContainer(chestType, PackOf(content), GameContentLayer::buffer);
    if (!chest) return false;
    const EntityCreator creator{.useOrbForLefts = true};
    const Entities landed = creator.Spawn(std::vector{LazyEntity::Create(*chest)}).result;
    world.Get<EntitySpawnController>()->Spawn(landed);
    world.arrowsController->ShowArrows(landed, GameArrowType::tap, secondsToLook, AppManager::dailyRewardsManager);
    return true;
}

// A level would take the chest away with it, so outside the garden the things wait for the next visit there.
void SpawnReward(const Rewards& rewards, EntityRarity rarity) {
    EntityTypeList content;
    for (const Reward& reward : rewards) content.insert(content.end(), std::max(reward.amount, 0), reward.entity);
    if (content.empty()) return;
    const bool inGarden = GameStageController::IsWorldActive() && StageUtils::IsGarden();
    if (inGarden && SpawnChest(*GameManager::current, TechEntities::DailyRewardChest(rarity), content))
        StageUtils::SaveWorldAlways();
    else AppManager::profile->AddRewardEntities(content, ProfileManager::RewardSource::LevelExtra);
}

const GameActionSources sources{
    {GameEvent::daily_reward_claimed,
     [](GameEventHandler& handler) { handler.CountEach(AppManager::dailyRewardsManager->RewardClaimEvent); },
     [](GameEventHandler& handler) { handler.CountIf(AppManager::dailyRewardsManager->DaysPassed() > 0); }},
};

}  // namespace

APP_MODULE(DailyRewardsManager, dailyRewardsManager, resourceProvider, configManager, marketManager)

// ---- Claiming ----

void DailyRewardsManager::TryClaimReward(int day) {
    if (day == DaysPassed()) ClaimReward(day);
    else LogError("Can't claim {} day", day);
}

void DailyRewardsManager::ClaimReward(int day) {
    const RewardConfig* row = cardsGenerator.GetConfigByDay(day);
    const Rewards rewards = row ? AppManager::rewards->DailyRewards.Get(*row).generatedReward : Rewards();
    const UnixMoment now = TimeTools::Now();
    PVAnalyticsEvent(AEvent::getDailyReward, {{"rewards", rewards},
                                              {"day", day},
                                              {"lastClaim", now - Saved().previousClaimTime},
                                              {"delayedClaim", now - Saved().nextRewardOpeningTime}})
        .Send();

    Change() = {.previousClaimTime = now, .daysPassed = day + 1};
    Change().nextRewardOpeningTime = now + FullWait();
    AppManager::notificationManager->TryScheduleNotification(NotificationFor(cardsGenerator.GetRarity(day + 1)),
                                                             CurrentConfig().timeGapBetweenRewards);
    Guard([this] { UpdateData(); });  // a card that cannot be made must not cost the gift
    SpawnReward(rewards, cardsGenerator.GetRarity(day));
    RewardClaimEvent.Raise(day, rewards);
    SetRewardInProgress(true);
}

void DailyRewardsManager::UpdateData() {
    const int due = DaysPassed();
    isRewardOnTimeOut = cardsGenerator.IsWaitingForChainGap();
    const DailyRewardsPack pack =
        cardsGenerator.IsGroupOver()
            ? GetDailyRewardsPack()
            : DailyRewardsPack{{cardsGenerator.GenerateCard(due - 1), cardsGenerator.GenerateCard(due)}};
    if (cardsGenerator.IsGroupOver() && !isRewardOnTimeOut) StartRoutine(ShowNextGroup());
    else ViewUpdatedEvent.Raise(pack, false);
    DataChangedEvent.Raise(pack);
}

// The cards turn into those of the next group only when the claim has been seen.
Routine DailyRewardsManager::ShowNextGroup() {
    co_await RealSeconds(DELAY_BEFORE_WEEK_UPDATE);
    ViewUpdatedEvent.Raise(GetDailyRewardsPack(), true);
}

// ---- Waiting ----

std::int64_t DailyRewardsManager::FullWait() const {
    return CurrentConfig().timeGapBetweenRewards +
           (cardsGenerator.IsChainOver() ? CurrentConfig().timeGapBetweenChains : 0);
}

std::int64_t DailyRewardsManager::TimeToOpening() const { return Saved().nextRewardOpeningTime - TimeTools::Now(); }

float DailyRewardsManager::GetNextRewardOpenProgress() const {
    return static_cast<float>(TimeToOpening()) / std::max<std::int64_t>(CurrentConfig().timeGapBetweenRewards, 1);
}

void DailyRewardsManager::SetRewardTimer(std::int64_t milliseconds) {
    SetRewardInProgress(true);
    Change().nextRewardOpeningTime = TimeTools::Now() + milliseconds;
    ViewSetEvent.Raise(GetDailyRewardsPack());
}

void DailyRewardsManager::SetDayTimer(int day) {
    SetRewardInProgress(true);
    Change().daysPassed = std::max(day, 0);
    ViewSetEvent.Raise(GetDailyRewardsPack());
}

void DailyRewardsManager::InitState() {
    // The table had a longer wait, or the clock was ahead when the gift opened or the one before was claimed.
    if (const UnixMoment now = TimeTools::Now(); TimeToOpening() > FullWait()) {
        Change().previousClaimTime = std::min(Saved().previousClaimTime, now);
        Change().nextRewardOpeningTime =
            (Saved().previousClaimTime.IsSet() ? Saved().previousClaimTime : now) + FullWait();
    }
    isRewardOnTimeOut = cardsGenerator.IsWaitingForChainGap();
    SetRewardInProgress(TimeToOpening() > 0);
}

Routine DailyRewardsManager::TrackProgress() {
    for (;; co_await RealSeconds(1)) {
        const bool opens = isRewardInProgress && TimeToOpening() < 0;
        const bool chainGapEnds = isRewardInProgress && isRewardOnTimeOut && !cardsGenerator.IsWaitingForChainGap();
        const bool clockWentBack = TimeToOpening() > (isRewardInProgress ? FullWait() : 0);
        if (!opens && !chainGapEnds && !clockWentBack) continue;
        InitState();
        Guard([&] { ViewUpdatedEvent.Raise(GetDailyRewardsPack(), clockWentBack); });
        if (opens) PVAnalyticsEvent(AEvent::readyDailyReward, {{"day", DaysPassed()}}).Send();
    }
}

void DailyRewardsManager::SetRewardInProgress(bool value) {
    isRewardInProgress = value;
    if (dailyRewardsModule) dailyRewardsModule->notifier.SetAlert(!value);
}

// ---- The module ----

void DailyRewardsManager::AddTable(std::string_view csv, std::string_view asset) {
    OrderedMap<int, RewardConfig> rows;
    for (const auto& row : CsvReader::Read<CsvDailyRewardsParser>(csv, asset)) {
        if (rows.Contains(row.day)) throw DataError(fmt::format("{}: there is a day {} already", asset, row.day));
        rows[row.day] = {row.day, PermutationRewardGenerator(row.guaranteedReward),
                         PermutationRewardGenerator(row.possibleReward)};
    }
    cardsGenerator.rewardConfigs = std::move(rows);
}

void DailyRewardsManager::Validate() const {
    for (const std::string& problem : CurrentConfig().Problems()) PVAssert::IsTrue(false, problem);
}

void DailyRewardsManager::Prepare() {
    ModuleWithState::Prepare();
    SavedNumbers(persistenceKey).Bound(state.daysPassed, "daysPassed", 0, mostDays);
}

Routine DailyRewardsManager::Init() {
    cardsGenerator.currentConfig = AppManager::configManager->Get<DailyRewardsConfig>();
    if (!Saved().nextRewardOpeningTime.IsSet())
        Change().nextRewardOpeningTime = TimeTools::Now() + CurrentConfig().timeGapBetweenRewards;

    auto tab = std::make_unique<BaseTabModule>(MarketTabId::Daily, "DailyRewardsTabView", 3);
    dailyRewardsModule = tab.get();
    AppManager::marketManager->RegisterTab(std::move(tab));
    InitState();
    StartRoutine(TrackProgress());
    return BaseAppModule::Init();
}

}  // namespace App
