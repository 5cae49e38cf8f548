#pragma once

#include "app/assets/AssetType.h"
#include "engine/data/IsoDateTime.h"
#include "framework/persistence/ModuleWithState.h"
#include "framework/utils/Ranges.h"
#include "game/notifications/NotificationAdapter.h"
#include "game/notifications/NotificationType.h"

namespace App {

// A row of content/tables/notifications.yaml.
struct NotificationInfo {
    std::string id;  // its texts are id_1_header, id_1_text and so on
    NotificationType type = NotificationType::Unknown;
    std::optional<Orvalib::FloatRange> rangeHours;  // of the day; none: at any hour
    bool isScheduled = false;                       // it fires after `days`, whatever delay was asked for
    std::vector<int> days;
    int availableLocalizations = 1;

    FIELDS(NotificationInfo, id, Named("notificationType", type), rangeHours, isScheduled, days, availableLocalizations)
};

struct NotificationSaveInfo {
    NotificationType type = NotificationType::Unknown;
    std::string id;
    IsoDateTime firingTime;
    bool tracked = false;  // it is due today, so it is cancelled if the game still runs by then

    FIELDS(NotificationSaveInfo, type, id, firingTime)
};

using QueuedNotifications = OrderedMap<NotificationType, std::vector<NotificationSaveInfo>>;

// Calls the player back into the game with local notifications. It moves each into the hours that its type allows, and
// drops one that would come within an hour of another.
class NotificationManager : public Orvalib::ModuleWithState<QueuedNotifications>, public Orvalib::TablesUser {
public:
    NotificationManager() : ModuleWithState(SAVE_FILE) {
        UseTables(AssetType::NotificationsConfig, &NotificationManager::AddTable);
    }

    static constexpr const char* SAVE_FILE = "queuedNotifications";
    static constexpr const char* COMMON_HEADER = "notifications_fallback_header";
    static constexpr const char* COMMON_TEXT = "notifications_fallback_text";

    // Both replace what is queued of the type; the three types of daily rewards replace each other. Delays are
    // milliseconds. A type without a row is logged and costs only its notification.
    void TryScheduleNotification(NotificationType type, std::int64_t timeFromNow);
    void TryScheduleNotification(NotificationType type, const std::vector<std::int64_t>& timesFromNow);
    void CancelNotificationsGroup(NotificationType type);

    // Whether the player has notifications switched on, and this is not the editor.
    bool NotificatonsEnabled() const;
    std::vector<NotificationSaveInfo> Queue() const;

    // Replaces the previous table.
    void AddTable(std::string_view csv, std::string_view asset);

    void Prepare() override;
    Routine Init() override;
    void OnDestroyed() override;

private:
    void LoadQueue();
    void ConnectAdapter();
    Routine ScheduleWhenReady(NotificationType type, std::vector<std::int64_t> timesFromNow);
    const NotificationInfo* FindRow(NotificationType type) const;
    bool HasNotificationsNearby(UnixMoment fire) const;
    void ScheduleNotification(const NotificationInfo& row, UnixMoment fire);
    void CancelAllNotifications();
    Routine CancelNearbyNotifications();
    void RescheduleNotifications();
    void OnNotificationCancelled(const std::string& id);
    void OnAppOpenedByNotification(const std::string& id) const;

    std::unique_ptr<Orvalib::NotificationAdapter> adapter;
    OrderedMap<NotificationType, NotificationInfo> notificationMap;
    Subscription keepersRest;
};

}  // namespace App
