#pragma once

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/game/PVAnalyticsEvent.h"

namespace App {

// The game's analytics, known as AppManager::analytics. It tells the destinations who the player is, and reports by
// itself which stages are entered and left.
class AnalyticsManager : public Orvalib::BaseAnalyticsManager {
public:
    // Records the reset; the event is sent when the next stage is entered.
    void LogProgressReset(std::string_view reason);

    Routine Init() override;

private:
    std::optional<PVAnalyticsEvent> progressResetEvent;
};

}  // namespace App
