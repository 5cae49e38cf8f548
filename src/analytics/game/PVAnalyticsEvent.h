#pragma once

#include "analytics/OrvaneAnalyticsEvent.h"
#include "analytics/game/AEvent.h"
#include "analytics/game/PVAnalyticsValueFilter.h"

namespace App {

// All that a sender needs. Things of the game go in as they are:
//
//     PVAnalyticsEvent(AEvent::reincarnation, {{"item", entity}, {"result", grownType}, {"cell", cell}}).Send();
struct PVAnalyticsEvent : Orvalib::OACustomEvent {
    using OrvaneAnalyticsEvent::OrvaneAnalyticsEvent;

    // Sends the event through AppManager::analytics. Does nothing in a world that runs without the application.
    void Send() const;
};

}  // namespace App
