#include "engine/data/IsoDateTime.h"
#include "engine/device/NotificationCenter.h"
#include "framework/utils/EnumTools.h"
#include "tests/driver/Driver.h"

namespace {

void Notifications(Driver& driver, const Arguments&) {
    const NotificationCenter& center = NotificationCenter::Current();
    for (const LocalNotification& each : center.All())
        driver.Print("{} {} {} {}: {}", each.id, Orvalib::EnumTools::NameOf(center.StatusOf(each.id)),
                     IsoDateTime::FromUnixMilliseconds(each.fireTime.value).Format("yyyy-MM-dd HH:mm"), each.title,
                     each.text);
}

void TapNotification(Driver&, const Arguments& arguments) {
    if (clocks.frameCount > 0) throw DataError("the game runs already");
    NotificationCenter& center = NotificationCenter::Current();
    const int id = arguments.Get<int>(0);
    for (const LocalNotification& each : center.All())
        if (each.id == id) clocks.unixTime = std::max(clocks.unixTime, each.fireTime);
    if (!center.Tap(id)) throw DataError("the device has no such notification");
}

const DriverCommands commands{
    {"notifications", "prints the device's notifications: id, status, time in UTC, texts", Notifications},
    {"tap-notification ID", "as the first command: waits for a notification, and starts the game by it",
     TapNotification},
};

}  // namespace
