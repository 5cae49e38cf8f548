#include "app/AppManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/pass/BattlePassManager.h"
#include "framework/utils/TimeTools.h"
#include "game/notifications/NotificationManager.h"

namespace App {
namespace {

// Each offset is added to the time that the one before it gave. The delays are taken from the server's clock, so they
// are right also on a device whose own is wrong.
void ScheduleNotification(const LiveEvent& event, ServerMoment moment, std::string_view ending,
                          const std::vector<int>& offsets) {
    const std::string& id = event.GetId();
    const auto type = NotificationTypesProvider::GetNotificationsForSystems(
        id, {AppManager::battlePass->IsEventSupported(id), AppManager::locationEventManager->IsSupported(id)}, ending);
    std::vector<std::int64_t> delays;
    for (std::int64_t delay = event.TimeUntil(moment); const int days : offsets)
        if ((delay += days * Orvalib::TimeTools::DAY) > 0) delays.push_back(delay);
    if (type && !delays.empty()) AppManager::notificationManager->TryScheduleNotification(*type, delays);
}

ServerMoment Known(std::optional<ServerMoment> moment, const char* failure) {
    if (!moment) throw std::logic_error(failure);
    return *moment;
}

ServerMoment StartOf(const LiveEvent& event) { return Known(event.TryGetStartTime(), "Getting time failed"); }
ServerMoment EndOf(const LiveEvent& event) { return Known(event.TryGetEndTime(), "Getting end time failed"); }

void RegisterNotifications(LiveEvent& event) {
    using namespace EventStateId;
    const EventCommonConfig& calendar = event.config.common;
    event.machine.OnEntryFrom(Inactive, {Announcement}, [&] {
        ScheduleNotification(event, StartOf(event), "Soon", calendar.notificationOffsetSoon);
    });
    for (const int from : {Inactive, Announcement}) {
        event.machine.OnEntryFrom(from, {Active}, [&] {
            ScheduleNotification(event, StartOf(event), "Start", calendar.notificationOffsetStart);
            ScheduleNotification(event, EndOf(event), "End", calendar.notificationOffsetEnd);
        });
    }
}

}  // namespace

// Calls the player back before a live event begins, while it is new, and before it ends.
class EventsNotificationSender : public Orvalib::BaseAppModule {
public:
    Routine Init() override {
        for (const auto& event : AppManager::events->GetEventInfos()) RegisterNotifications(*event);
        return BaseAppModule::Init();
    }
};

APP_MODULE(EventsNotificationSender, eventsNotificationSender, events)

}  // namespace App
