#include "economy/chests/TimeChestManager.h"

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/SessionTracker.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/chests/TimeChestProducts.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "economy/rewards/RewardsManager.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TimeTools.h"
#include "game/actions/GameEventHandler.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameLevelConfig.h"
#include "game/notifications/NotificationManager.h"
#include "game/player/NeverAskModule.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using namespace Orvalib;
using namespace Game;

namespace App {
namespace {

void Report(std::string_view action, const TimeChestDeposit& deposit) {
    PVAnalyticsEvent(AEvent::timeChest, {{"action", action},
                                         {"item", deposit.ChestType()},
                                         {"tier", deposit.tier},
                                         {"level", deposit.level},
                                         {"paid", deposit.paid}})
        .Send();
}

template <class T>
std::vector<T> ListOf(std::string_view text) {
    return text.empty() ? std::vector<T>() : ParseUtils::ToValueArray<T>(text);
}

// Past its end a list goes on with its last entry; an empty one gives 0.
template <class T>
T EntryOrLast(const std::vector<T>& list, int index) {
    return list.empty() ? 0 : list[std::clamp<int>(index, 0, std::ssize(list) - 1)];
}

void CountNewChests(GameEventHandler& handler) {
    handler.On(AppManager::timeChests->DepositsCompositionChangeEvent, [&handler] {
        const int count = AppManager::timeChests->DepositsCount();
        handler.CountIf(count > std::exchange(handler.remembered, count));
    });
    handler.remembered = AppManager::timeChests->DepositsCount();
}

void CountStates(GameEventHandler& handler) {
    handler.On(AppManager::timeChests->DepositUpdateEvent, [&handler](const TimeChestDeposit& deposit) {
        handler.CountIf(EnumTools::NameOf(deposit.State()) == handler.filter);
    });
}

const GameActionSources sources{{GameEvent::time_chest_got, CountNewChests},
                                {GameEvent::time_chest_state, CountStates}};

}  // namespace

APP_MODULE(TimeChestManager, timeChests, resourceProvider, configManager, session, analytics)

EntityType TimeChestManager::GetTimeChestType(int tier, int level) {
    return fmt::format("{}_{}_{}", TIME_CHEST_TYPE, tier, level);
}

// ---- Places ----

SharedDeposit TimeChestManager::TryGetDeposit(int index) const {
    return index >= 0 && index < DepositsCount() ? deposits[index] : nullptr;
}

SharedDeposit TimeChestManager::CreateDeposit(int tier, int level, bool checkTutorial) const {
    if (tier < 0 || level < 0) throw std::invalid_argument("Invalid data");
    return std::make_shared<TimeChestDeposit>(
        TimeChestDeposit{.tier = tier, .level = level, .isTutorial = checkTutorial && !GetChestLevelAchieved(level)});
}

void TimeChestManager::AddDeposit(SharedDeposit deposit) {
    auto& achieved = Change().levelsAchieved;
    if (std::ssize(achieved) <= deposit->level) achieved.resize(deposit->level + 1, false);
    achieved.at(deposit->level) = true;
    deposits.push_back(std::move(deposit));
    dirty = true;
    DepositsCompositionChangeEvent.Raise();
}

void TimeChestManager::RemoveDeposit(SharedDeposit deposit) {
    std::erase(deposits, deposit);
    dirty = true;
    DepositsCompositionChangeEvent.Raise();
}

bool TimeChestManager::GetChestLevelAchieved(int level) const {
    return level >= 0 && level < std::ssize(Saved().levelsAchieved) && Saved().levelsAchieved[level] == true;
}

// ---- Unlocking ----

std::int64_t TimeChestManager::GetUnlockTime(const TimeChestDeposit& deposit) const {
    if (deposit.isTutorial) return EntryOrLast(tutorialUnlockTime, deposit.level);
    const std::size_t row = deposit.tier, column = deposit.level;
    return row < unlockTimeConfig.size() && column < unlockTimeConfig[row].size() ? unlockTimeConfig[row][column] : 0;
}

Price TimeChestManager::GetTimePrice(std::int64_t milliseconds) const {
    const float minutes = static_cast<float>(milliseconds) / TimeTools::MINUTE;
    const auto gems = static_cast<std::int64_t>(std::floor(std::max(0.f, minutes - 1) * config.minutePrice));
    return {CurrencyType::Gem, gems == 0 && minutes >= 1 ? 1 : gems};
}

void TimeChestManager::UnlockDeposit(const SharedDeposit& deposit, bool force) {
    if (force) return AppManager::purchaseManager->BuyProduct(std::make_shared<TimeChestUnlockProduct>(deposit));
    deposit->unlockTimestamp = TimeTools::Now() + deposit->TimeToUnlock();
    MarkDirty(*deposit);
    Report("timerStart", *deposit);
    AppManager::notificationManager->TryScheduleNotification(NotificationType::TimeChestAvailable,
                                                             deposit->TimeToUnlock());
}

void TimeChestManager::OpenDeposit(TimeChestDeposit& deposit) {
    if (std::exchange(deposit.opened, true)) return;
    const bool arrived = DeliverThings({deposit.ChestType()}, OrbType::TimeChest);
    MarkDirty(deposit);
    Report("open", deposit);
    DepositOpenedEvent.Raise(arrived);
    UpdateDeposits();  // it leaves its place in this frame, in which a new one may take it
}

// A chest whose time ran out while the game was closed is reported in the first world, where quests can count it.
Routine TimeChestManager::UpdateEachFrame() {
    co_await Until(&GameStageController::IsWorldActive);
    for (;; co_await NextFrame()) {
        UpdateDeposits();
        while (currentTier < MaxTier() && CommonTierProgress() >= NextTierRequirement()) ++currentTier;
    }
}

void TimeChestManager::UpdateDeposits() {
    for (int index = DepositsCount() - 1; index >= 0; index = std::min(index, DepositsCount()) - 1) {
        const SharedDeposit deposit = deposits[index];
        // A clock that was ahead when it was started, and is set right, must not lengthen the wait.
        if (deposit->State() == TimeChestState::Unlocking && deposit->TimeLeft() > deposit->TimeToUnlock()) {
            deposit->unlockTimestamp = TimeTools::Now() + deposit->TimeToUnlock();
            deposit->dirty = true;
        }
        if (!deposit->unlocked && (deposit->TimeLeft() < 0 || deposit->paid)) {
            deposit->unlockTimestamp = {};
            deposit->unlocked = deposit->dirty = true;
            Report("unlock", *deposit);
        }
        if (std::exchange(deposit->dirty, false)) {
            dirty = true;
            DepositUpdateEvent.Raise(*deposit);
        }
        if (deposit->opened) RemoveDeposit(deposit);
    }
}

// ---- Tiers ----

int TimeChestManager::MaxTier() const {
    return std::min(std::ssize(tierProgression), std::ssize(unlockTimeConfig) - 1);
}

int TimeChestManager::CommonTierProgress() const { return AppManager::profile->QuestsDone(); }

int TimeChestManager::GetTierRequirement(int tier) const {
    return tier < 1 ? 0 : EntryOrLast(tierProgression, tier - 1);
}

float TimeChestManager::CurrentTierProgress() const {
    const int from = GetTierRequirement(currentTier), span = NextTierRequirement() - from;
    return IsMaxTier() || span <= 0 ? 1 : static_cast<float>(CommonTierProgress() - from) / span;
}

// ---- Dialogs ----

void TimeChestManager::SetDialogSettings(TimeChestDialogSettings value) {
    dialogSettings = value;
    DialogSettingsEvent.Raise();
}

void TimeChestManager::TryStartLevel(const GameLevelConfig& level, std::function<void(bool)> callback) {
    const bool bringsChest = level.IsTimeChestLevel() && !AppManager::profile->IsRace(level);
    if (!bringsChest || NewDepositsAvailable() || AppManager::neverAsk->GetValue(AlertNeverShowKey))
        return callback(true);
    AlertEvent.Raise({std::move(callback), AppManager::rewards->GameLevel.Get(level).guaranteed});
}

void TimeChestManager::StopShowingAlert() { AppManager::neverAsk->SetValue(AlertNeverShowKey, true); }

// ---- The module ----

void TimeChestManager::AddTable(std::string_view csv, std::string_view asset) {
    unlockTimeConfig = CsvReader::ReadAsTable<std::int64_t>(
        csv, asset, {.excludeFirstColumn = true, .converter = TimeFormat::ParseTime});
}

Routine TimeChestManager::Init() {
    config = AppManager::configManager->Get<TimeChestsConfig>();
    tierProgression = ListOf<int>(config.tierProgression);
    tutorialUnlockTime = ListOf<std::int64_t>(config.tutorialUnlockTime);

    for (const TimeChestDeposit& deposit : Saved().deposites)
        (EntityFactory::Current().ValidateType(deposit.ChestType()) ? deposits : unknownDeposits)
            .push_back(std::make_shared<TimeChestDeposit>(deposit));
    StartRoutine(UpdateEachFrame());
    return BaseAppModule::Init();
}

void TimeChestManager::Gather(SavedChests& saved) {
    saved.deposites.clear();
    for (const auto* list : {&deposits, &unknownDeposits})
        for (const SharedDeposit& deposit : *list) saved.deposites.push_back(*deposit);
}

}  // namespace App
