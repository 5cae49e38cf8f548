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

    // Through AppManager::analytics. A world that runs without the application reports to nobody.
    void Send() const;
};

}  // namespace App
