/*
 * Hands an event to the application's analytics manager if one is set.
 */
#include "analytics/game/PVAnalyticsEvent.h"

#include "analytics/BaseAnalyticsManager.h"
#include "app/AppManager.h"

void App::PVAnalyticsEvent::Send() const {
    if (AppManager::analytics) AppManager::analytics->Send(*this);
}
