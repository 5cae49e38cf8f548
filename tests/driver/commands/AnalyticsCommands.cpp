/*
 * Gives the driver commands to watch, send and check analytics events. A watched event is also put
 * through the backend's table, so the printed line tells what would be lost on the way.
 */
#include "analytics/adapters/OutsideServices.h"
#include "app/AppManager.h"
#include "services/analytics/AnalyticsManager.h"
#include "services/analytics/PVAnalytics.h"
#include "tests/driver/Driver.h"

using namespace App;

namespace {

struct EventLog {
    Subscription listening;
};

// What the backend does not get of it.
std::string Losses(const Orvalib::OACustomEvent& event) {
    const auto arriving = AppManager::analytics->Object().FirstInTree<PVAnalyticsOld>()->TransformEventData(event);
    if (!arriving) return "; analytics.yaml sends it nowhere";
    std::vector<std::string> lost;
    // Names are compared, not values: if a, b and c go in and a and c arrive, b is reported.
    for (const auto& [name, value] : event.map.entries)
        if (!arriving->Find(name)) lost.push_back(name);
    return lost.empty() ? "" : fmt::format("; analytics.yaml leaves out {}", fmt::join(lost, ", "));
}

void PrintEvents(Driver& driver, const Arguments& arguments) {
    // The subscription is kept with the frame because it must outlive this command; asking again
    // replaces it. The names are copied, since the arguments may be gone when an event comes.
    driver.program.frame.Room<EventLog>().listening = AppManager::analytics->LogEvent.Subscribe(
        [&driver, names = arguments.words](const Orvalib::OACustomEvent& event) {
            if (names.empty() || std::ranges::count(names, event.name))
                driver.Print("{:.2f} {} {}{}", clocks.real.value, event.name, event.map.ToJson(), Losses(event));
        });
}

void SendEvent(Driver&, const Arguments& arguments) {
    PVAnalyticsEvent event(arguments.Get(0));
    // The words after the name go in pairs. A key without a text makes Get throw, so nothing is
    // sent.
    for (std::size_t i = 1; i < arguments.words.size(); i += 2) event[arguments.Get(i)] = arguments.Get(i + 1);
    event.Send();
}

void PrintOutsideCalls(Driver& driver, const Arguments&) {
    // The list is emptied as it is taken, so the next command prints newer calls alone.
    for (const auto& call : std::exchange(Orvalib::OutsideServices::Current().calls, {}))
        driver.Print("{}", call.ToString());
}

const DriverCommands commands{
    {"events [NAME...]", "prints these analytics events, or all, from now on, and what the table leaves out of them",
     PrintEvents},
    {"send-event NAME [KEY TEXT]...", "sends an analytics event", SendEvent},
    {"outside-calls", "prints what the outside analytics services got since the last time", PrintOutsideCalls},
};

}  // namespace
