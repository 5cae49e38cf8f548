#pragma once

#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/data/Types.h"

class Frame;

ENUM(NotificationStatus, Unavailable = -1, Unknown, Scheduled, Delivered)
ENUM(NotificationImportance, None = 0, Low = 2, Default = 3, High = 4)
ENUM(LockScreenVisibility, Secret = -1, Private, Public)

// A kind of notification, which a phone lets the player switch off as a whole.
struct NotificationChannel {
    std::string id, name, description;
    NotificationImportance importance = NotificationImportance::Default;
    LockScreenVisibility lockScreenVisibility = LockScreenVisibility::Private;
};

struct LocalNotification {
    std::string title, text, smallIcon, largeIcon;
    UnixMoment fireTime;
    std::string channel;
    int id = 0;  // given when it is sent
    bool delivered = false;

    FIELDS(LocalNotification, id, title, text, smallIcon, largeIcon, fireTime, channel, delivered)
};

// The device's local notifications. This one keeps them in the preferences store from run to run and knows which have
// come due, but it shows nothing on the desktop.
class NotificationCenter {
public:
    static NotificationCenter& Current();
    explicit NotificationCenter(Frame& frame);

    void RegisterChannel(NotificationChannel channel);
    // Schedules the notification and returns its id. Throws when its channel was not registered in this run.
    int Send(LocalNotification notification);
    void Cancel(int id);           // whether it waits or is displayed
    void RemoveDisplayed(int id);  // one that still waits stays
    NotificationStatus StatusOf(int id) const;

    // The notification whose tap started the game. Only the first call returns it.
    std::optional<int> TakeLaunchingNotification();

    Event<const LocalNotification&> DeliveredEvent;  // only of those that come due while the game runs

    // ---- The player's side ----

    const std::vector<LocalNotification>& All() const { return kept.notifications; }
    // Makes the next start of the game come from this notification. Returns false unless it has been delivered.
    bool Tap(int id);

private:
    struct Kept {
        int lastId = 0;
        std::vector<LocalNotification> notifications;
        std::optional<int> tapped;
        FIELDS(Kept, lastId, notifications, tapped)
    };

    void DeliverDue();
    void Save() const;

    Kept kept;
    OrderedMap<std::string, NotificationChannel> channels;
    Subscription everyFrame;
};
