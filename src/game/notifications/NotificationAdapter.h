#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"

namespace Orvalib {

// What stands between the NotificationManager and the device's notifications. Its events are raised inside the call
// that causes them.
class NotificationAdapter {
public:
    virtual ~NotificationAdapter() = default;

    virtual void Initialize() = 0;
    virtual void Destroy() {}
    // Returns the id of the scheduled notification.
    virtual std::string ScheduleNotification(const std::string& header, const std::string& text,
                                             std::uint32_t delaySeconds) = 0;
    virtual void CancelNotification(const std::string& id) = 0;
    // Cancels each of these that the device no longer holds as scheduled.
    virtual void CheckPendingNotificationsStatus(const std::vector<std::string>& /*ids*/) {}

    Event<> Initialized;
    Event<const std::string&> NotificationCancelled;
    Event<const std::string&> AppOpenedByNotification;  // before Initialized
};

// Talks to the NotificationCenter, whose ids it writes as decimal numbers.
class AndroidNotificationAdapter final : public NotificationAdapter {
public:
    static constexpr const char* ChannelId = "Notifications";
    static constexpr const char* ChannelName = "Petalvane";

    void Initialize() override;
    void Destroy() override { received.End(); }
    std::string ScheduleNotification(const std::string& header, const std::string& text,
                                     std::uint32_t delaySeconds) override;
    void CancelNotification(const std::string& id) override;
    void CheckPendingNotificationsStatus(const std::vector<std::string>& ids) override;

private:
    Subscription received;
};

// Only logs, for a device without notifications.
class DummyNotificationAdapter final : public NotificationAdapter {
public:
    void Initialize() override { Initialized.Raise(); }
    std::string ScheduleNotification(const std::string& header, const std::string& text,
                                     std::uint32_t delaySeconds) override;
    void CancelNotification(const std::string& id) override;
};

namespace NotificationAdapterFactory {

inline std::unique_ptr<NotificationAdapter> Create() { return std::make_unique<AndroidNotificationAdapter>(); }

}  // namespace NotificationAdapterFactory

}  // namespace Orvalib
