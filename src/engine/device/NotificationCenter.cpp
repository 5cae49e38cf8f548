#include "engine/device/NotificationCenter.h"

#include <algorithm>
#include <climits>

#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "engine/device/Preferences.h"

namespace {

constexpr const char* storeKey = "Device.Notifications";

bool IsDue(const LocalNotification& notification) {
    return !notification.delivered && notification.fireTime <= clocks.unixTime;
}

}  // namespace

NotificationCenter& NotificationCenter::Current() { return Frame::Current().Room<NotificationCenter>(); }

// What came due while the game was closed is delivered here, before anybody listens.
NotificationCenter::NotificationCenter(Frame& frame) {
    try {
        ReadJson(kept, Preferences::Current().GetString(storeKey, "{}"), storeKey);
    } catch (const DataError& error) {
        LogWarning("The device has lost its notifications: {}", error.what());
        kept = {};
    }
    DeliverDue();
    everyFrame = frame.InputEvent.Subscribe([this] { DeliverDue(); });
}

void NotificationCenter::RegisterChannel(NotificationChannel channel) { channels[channel.id] = channel; }

int NotificationCenter::Send(LocalNotification notification) {
    if (!channels.Contains(notification.channel))
        throw std::invalid_argument("There is no notification channel " + notification.channel);
    kept.lastId = std::max(kept.lastId, 0) % INT_MAX + 1;
    notification.id = kept.lastId;
    kept.notifications.push_back(std::move(notification));
    Save();
    return kept.lastId;
}

void NotificationCenter::Cancel(int id) {
    if (std::erase_if(kept.notifications, [id](const LocalNotification& each) { return each.id == id; })) Save();
}

void NotificationCenter::RemoveDisplayed(int id) {
    if (StatusOf(id) == NotificationStatus::Delivered) Cancel(id);
}

NotificationStatus NotificationCenter::StatusOf(int id) const {
    const auto found = std::ranges::find(kept.notifications, id, &LocalNotification::id);
    if (found == kept.notifications.end()) return NotificationStatus::Unknown;
    return found->delivered || IsDue(*found) ? NotificationStatus::Delivered : NotificationStatus::Scheduled;
}

bool NotificationCenter::Tap(int id) {
    if (StatusOf(id) != NotificationStatus::Delivered) return false;
    kept.tapped = id;
    Save();
    return true;
}

std::optional<int> NotificationCenter::TakeLaunchingNotification() {
    const std::optional<int> id = std::exchange(kept.tapped, std::nullopt);
    if (id) Save();
    return id;
}

// A listener may cancel or send, so the list is searched anew for each.
void NotificationCenter::DeliverDue() {
    while (true) {
        const auto due = std::ranges::find_if(kept.notifications, IsDue);
        if (due == kept.notifications.end()) return;
        due->delivered = true;
        Save();
        DeliveredEvent.Raise(LocalNotification(*due));
    }
}

void NotificationCenter::Save() const { Preferences::Current().SetString(storeKey, WriteJson(kept)); }
