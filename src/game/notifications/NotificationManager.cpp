#include "game/notifications/NotificationManager.h"

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/SessionTracker.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/localization/PVLocalizationManager.h"
#include "engine/core/Random.h"
#include "framework/localization/Loc.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TimeTools.h"
#include "game/keepers/rest/RestController.h"
#include "game/stage/GameStageController.h"

using namespace Orvalib;
using namespace Orvalib::TimeTools;

namespace App {
namespace {

constexpr NotificationType dailyRewardsTypes[] = {
    NotificationType::DailyRewardAvailable, NotificationType::DailyRewardFinal, NotificationType::DailyRewardSpecial};
constexpr std::int64_t imminent = 10 * SECOND;
constexpr std::int64_t longestDelay = 3650 * DAY;

std::int64_t WallClock(UnixMoment moment) { return GetUnixMilliseconds(ToLocalDateTime(moment)); }
bool IsToday(UnixMoment moment) { return WallClock(moment) / DAY == WallClock(Now()) / DAY; }

IsoDateTime LocalTime(UnixMoment moment) {
    const int minutesEast = static_cast<int>((WallClock(moment) - moment.value) / MINUTE);
    return IsoDateTime::FromUnixMilliseconds(moment.value).InZone(minutesEast);
}

UnixMoment FireTime(const NotificationSaveInfo& entry) { return {entry.firingTime.UnixMilliseconds()}; }

// A time before the allowed hours waits for their beginning, one after them for that of the next day. The last hour
// counts whole: with 10-21, 21:59 stands.
UnixMoment FixTheTime(const NotificationInfo& row, UnixMoment wanted) {
    LogInfo("Wannabe time: {}", LocalTime(wanted).ToText());
    const FloatRange hours = row.rangeHours.value_or(FloatRange(0, 23));
    const std::int64_t timeOfDay = WallClock(wanted) % DAY;
    const float hour = static_cast<float>(timeOfDay / HOUR);
    const UnixMoment opening = wanted - timeOfDay + timeOfDay % SECOND + std::llround(double{hours.min} * HOUR);
    const UnixMoment fixed = hours.min > hour ? opening : hours.max < hour ? opening + DAY : wanted;
    LogInfo("Fixed time: {}", LocalTime(fixed).ToText());
    return fixed;
}

std::vector<UnixMoment> FireTimes(const NotificationInfo& row, const std::vector<std::int64_t>& delays) {
    std::vector<UnixMoment> times;
    if (row.isScheduled) {
        const UnixMoment first = FixTheTime(row, Now());
        for (const int day : row.days) times.push_back(first + day * DAY);
    } else {
        for (const std::int64_t delay : delays)
            times.push_back(FixTheTime(row, Now() + std::clamp<std::int64_t>(delay, 0, longestDelay)));
    }
    return times;
}

// Header and text. The choice is only seen, so it leaves the chance of the rules alone.
std::pair<std::string, std::string> GetRandomLoc(const NotificationInfo& row) {
    const int variant = 1 + Random::Cosmetic().Range(0, row.availableLocalizations);
    const std::string stem = fmt::format("{}_{}", row.id, variant);
    const std::string header = Loc::Optional(stem + "_header"), text = Loc::Optional(stem + "_text");
    if (!header.empty() && !text.empty()) return {header, text};
    return {Loc::Str(NotificationManager::COMMON_HEADER), Loc::Str(NotificationManager::COMMON_TEXT)};
}

}  // namespace

APP_MODULE(NotificationManager, notificationManager, resourceProvider, analytics, session, settingsManager,
           localization)

// ---- Scheduling ----

bool NotificationManager::NotificatonsEnabled() const {
    return AppManager::settingsManager->TryGetBoolSettingValue(SettingType::NotificationsEnabled) &&
           Game::StageUtils::CurrentLevelType() != Game::GameLevelType::Editor;
}

void NotificationManager::TryScheduleNotification(NotificationType type, std::int64_t timeFromNow) {
    TryScheduleNotification(type, std::vector{timeFromNow});
}

void NotificationManager::TryScheduleNotification(NotificationType type,
                                                  const std::vector<std::int64_t>& timesFromNow) {
    if (!NotificatonsEnabled()) return LogInfo("Notifications disabled!");
    if (!adapter) return void(StartRoutine(ScheduleWhenReady(type, timesFromNow)));
    if (std::ranges::count(dailyRewardsTypes, type))
        for (const NotificationType each : dailyRewardsTypes) CancelNotificationsGroup(each);
    else CancelNotificationsGroup(type);
    const NotificationInfo* row = FindRow(type);
    if (!row) return;
    for (const UnixMoment fire : FireTimes(*row, timesFromNow))
        if (!HasNotificationsNearby(fire)) ScheduleNotification(*row, fire);
}

// For a module that asks during its own start, before this one has started.
Routine NotificationManager::ScheduleWhenReady(NotificationType type, std::vector<std::int64_t> timesFromNow) {
    co_await Until([this] { return isInitialized; });
    TryScheduleNotification(type, timesFromNow);
}

const NotificationInfo* NotificationManager::FindRow(NotificationType type) const {
    const NotificationInfo* row = notificationMap.Find(type);
    if (!row) LogError("Can't find config of {} notification!", EnumTools::NameOf(type));
    return row;
}

bool NotificationManager::HasNotificationsNearby(UnixMoment fire) const {
    return std::ranges::any_of(Queue(), [fire](const auto& entry) { return std::abs(FireTime(entry) - fire) < HOUR; });
}

void NotificationManager::ScheduleNotification(const NotificationInfo& row, UnixMoment fire) {
    const auto [header, text] = GetRandomLoc(row);
    const auto seconds = static_cast<std::uint32_t>(std::clamp<std::int64_t>(fire - Now(), 0, longestDelay) / SECOND);
    const NotificationSaveInfo entry{row.type, adapter->ScheduleNotification(header, text, seconds), LocalTime(fire),
                                     IsToday(fire)};
    PVAnalyticsEvent(
        AEvent::setPushNotification,
        {{"trigger", row.type}, {"date", entry.firingTime.ToText()}, {"id", entry.id}, {"notifyType", text}})
        .Send();
    Change()[row.type].push_back(entry);
}

// Each keeps its time and gets its texts in the new language.
void NotificationManager::RescheduleNotifications() {
    const std::vector<NotificationSaveInfo> before = Queue();
    CancelAllNotifications();
    if (!NotificatonsEnabled()) return;
    for (const NotificationSaveInfo& entry : before)
        if (const NotificationInfo* row = FindRow(entry.type))
            ScheduleNotification(*row, Now() + std::abs(FireTime(entry) - Now()));
}

std::vector<NotificationSaveInfo> NotificationManager::Queue() const {
    std::vector<NotificationSaveInfo> all;
    for (const auto [type, entries] : Saved()) all.insert(all.end(), entries.begin(), entries.end());
    return all;
}

// ---- Cancelling: the adapter's event takes an entry out of the queue ----

void NotificationManager::CancelNotificationsGroup(NotificationType type) {
    for (const NotificationSaveInfo& entry : Queue())
        if (entry.type == type) adapter->CancelNotification(entry.id);
}

void NotificationManager::CancelAllNotifications() {
    for (const NotificationType type : EnumTools::GetValues<NotificationType>()) CancelNotificationsGroup(type);
}

Routine NotificationManager::CancelNearbyNotifications() {
    while (true) {
        co_await EndOfFrame();
        std::vector<std::string> ids;
        for (const auto [type, entries] : Saved())
            for (const NotificationSaveInfo& entry : entries)
                if (entry.tracked && FireTime(entry) - Now() < imminent) ids.push_back(entry.id);
        for (const std::string& id : ids) {
            LogInfo("<color=green>[Notifications]</color> Cancelled nearby notification {}", id);
            adapter->CancelNotification(id);
        }
    }
}

void NotificationManager::OnNotificationCancelled(const std::string& id) {
    for (auto [type, entries] : Change())
        if (std::erase_if(entries, [&](const NotificationSaveInfo& entry) { return entry.id == id; }))
            PVAnalyticsEvent(AEvent::discardPushNotification, {{"id", id}}).Send();
}

void NotificationManager::OnAppOpenedByNotification(const std::string& id) const {
    const std::vector<NotificationSaveInfo> queue = Queue();
    const auto entry = std::ranges::find(queue, id, &NotificationSaveInfo::id);
    if (entry == queue.end()) return LogWarning("Opened with unknown notification id!");
    const double seconds = static_cast<double>(Now() - FireTime(*entry)) / SECOND;
    PVAnalyticsEvent(AEvent::openGameAfterNotifications, {{"id", id}, {"time", seconds}}).Send();
}

// ---- The module ----

void NotificationManager::AddTable(std::string_view csv, std::string_view asset) {
    notificationMap.Clear();
    for (const NotificationInfo& row : CsvReader::Read<NotificationInfo>(csv, asset))
        if (!row.id.empty()) notificationMap[row.type] = row;
}

void NotificationManager::LoadQueue() {
    ModuleWithState::Prepare();
    for (auto [type, entries] : Change())
        for (NotificationSaveInfo& entry : entries) entry.tracked = FireTime(entry) > Now() && IsToday(FireTime(entry));
}

void NotificationManager::Prepare() {
    if (NotificatonsEnabled()) LoadQueue();
    untilDestroyed += AppManager::settingsManager->onButtonsValueChanged.Subscribe([this](SettingType type, bool on) {
        if (type == SettingType::NotificationsEnabled && !on) CancelAllNotifications();
    });
    untilDestroyed += Game::StageUtils::WorldEnterEvent.Subscribe([this](Game::GameStageController& stage) {
        keepersRest = stage.gameManager->restController->RecoveryTimeChangedEvent.Subscribe(
            [this](std::int64_t time) { TryScheduleNotification(NotificationType::AllKeepersWokeUp, time); });
    });
}

Routine NotificationManager::Init() {
    ConnectAdapter();
    untilDestroyed += Loc::LangChangeEvent().Subscribe([this] { RescheduleNotifications(); });
    isInitialized = true;
    if (NotificatonsEnabled()) TryScheduleNotification(NotificationType::LongTimeNoSee, DAY);
    StartRoutine(CancelNearbyNotifications());
    co_await NextFrame();
}

// What the device has delivered while the game was closed leaves the queue here.
void NotificationManager::ConnectAdapter() {
    adapter = NotificationAdapterFactory::Create();
    untilDestroyed += adapter->NotificationCancelled.Subscribe([this](auto& id) { OnNotificationCancelled(id); });
    untilDestroyed += adapter->AppOpenedByNotification.Subscribe([this](auto& id) { OnAppOpenedByNotification(id); });
    untilDestroyed += adapter->Initialized.Subscribe([this] {
        std::vector<std::string> ids;
        for (const NotificationSaveInfo& entry : Queue()) ids.push_back(entry.id);
        adapter->CheckPendingNotificationsStatus(ids);
    });
    adapter->Initialize();
}

void NotificationManager::OnDestroyed() {
    if (adapter) adapter->Destroy();
    ModuleWithState::OnDestroyed();
}

}  // namespace App
