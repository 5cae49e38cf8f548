#include "game/notifications/NotificationAdapter.h"

#include "engine/core/Random.h"
#include "engine/data/IsoDateTime.h"
#include "engine/data/Text.h"
#include "engine/device/NotificationCenter.h"
#include "framework/GameConfig.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {
namespace {

// No notification has the id 0, so an id that is no number counts as unknown.
int NumberOf(const std::string& id) { return TryParseInt(id).value_or(0); }

// A player who is in the game needs no call.
void OnNotificationReceived(const LocalNotification& notification) {
    if (GameConfig::buildConfig.DevBuild())
        LogInfo("Notification received : {}\n.Title: {}\n.Body: {}\n.Channel: {}", notification.id, notification.title,
                notification.text, notification.channel);
    NotificationCenter::Current().Cancel(notification.id);
}

}  // namespace

void AndroidNotificationAdapter::Initialize() {
    LogInfo("AndroidNotificationAdapter :: Initialize");
    NotificationCenter& center = NotificationCenter::Current();
    received = center.DeliveredEvent.Subscribe(&OnNotificationReceived);
    center.RegisterChannel(
        {ChannelId, ChannelName, "Generic notifications", NotificationImportance::High, LockScreenVisibility::Private});
    if (const std::optional<int> launching = center.TakeLaunchingNotification()) {
        center.RemoveDisplayed(*launching);
        AppOpenedByNotification.Raise(std::to_string(*launching));
    }
    Initialized.Raise();
}

std::string AndroidNotificationAdapter::ScheduleNotification(const std::string& header, const std::string& text,
                                                             std::uint32_t delaySeconds) {
    if (GameConfig::buildConfig.DevBuild())
        LogInfo("SCHEDULE NOTIFICATION : {}:{}:  delay seconds:{}", header, text, delaySeconds);
    const UnixMoment fireTime = TimeTools::Now() + delaySeconds * TimeTools::SECOND;
    return std::to_string(NotificationCenter::Current().Send({header, text, "icon_0", "icon_1", fireTime, ChannelId}));
}

void AndroidNotificationAdapter::CancelNotification(const std::string& id) {
    if (id.empty()) return;
    NotificationCenter::Current().Cancel(NumberOf(id));
    NotificationCancelled.Raise(id);
}

void AndroidNotificationAdapter::CheckPendingNotificationsStatus(const std::vector<std::string>& ids) {
    for (const std::string& id : ids) {
        const NotificationStatus status = NotificationCenter::Current().StatusOf(NumberOf(id));
        LogInfo("Notification id={} status={}", id, EnumTools::NameOf(status));
        if (status == NotificationStatus::Scheduled) continue;
        LogInfo("Cancelling this notification");
        CancelNotification(id);
    }
}

std::string DummyNotificationAdapter::ScheduleNotification(const std::string& header, const std::string&,
                                                           std::uint32_t delaySeconds) {
    const auto wallClock = TimeTools::GetUnixMilliseconds(TimeTools::NowLocalDateTime());
    const auto fireTime = IsoDateTime::FromUnixMilliseconds(wallClock + delaySeconds * TimeTools::SECOND);
    LogInfo("Scheduled {:.15}... for {}", header, fireTime.Format("yyyy-MM-dd HH:mm:ss"));
    return Random::Cosmetic().Guid();
}

void DummyNotificationAdapter::CancelNotification(const std::string& id) {
    LogInfo("Cancelling {}", id);
    NotificationCancelled.Raise(id);
}

}  // namespace Orvalib
