/*
 * Passes each event to the listeners that Init collected from the object tree. Init pairs every
 * listener with its settings by Id, runs their start-up side by side and opens Send only when all
 * of them have ended. After that, Send calls the listeners one after another on the caller's
 * stack.
 */
#include "analytics/OrvaneAnalyticsService.h"

#include "analytics/OrvaneAnalyticsEvent.h"
#include "analytics/mapping/OrvaneAnalyticsConfig.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/TypeIndex.h"
#include "framework/collections/ListExtender.h"
#include "framework/utils/YieldTools.h"

namespace Orvalib {

COMPONENT(OrvaneAnalyticsService)
COMPONENT(OrvaneAnalyticsDebugger)

Routine OrvaneAnalyticsService::Init(OrvaneAnalyticsConfig config, OACategoryFilter categoryFilter) {
    listeners = Object().GetInTree<IAnalyticsListener>();
    std::vector<Routine> inits;
    // A listener without settings is logged but stays in the list, so Send still calls it. An
    // adapter that was never initialized ignores the event, while the debugger logs it all the
    // same.
    for (IAnalyticsListener* listener : listeners)
        if (const auto* own = config.map.Find(listener->Id())) inits.push_back(listener->Init(*own, categoryFilter));
        else
            LogError("{0} (OrvaneAnalyticsService) : analytics listener config not found. id : {1}", Object().name,
                     listener->Id());
    co_await YieldTools::Parallel(this, std::move(inits));
    isInitialized = true;
}

void OrvaneAnalyticsService::SetUserId(const std::string& id) {
    // Before Init the list is empty and the id is not kept, so call this afterwards.
    for (IAnalyticsListener* listener : listeners) listener->SetUserId(id);
}

void OrvaneAnalyticsService::Send(const OrvaneAnalyticsEvent& event) {
    if (!isInitialized) return LogWarning("Service hasn't been initialized yet");
    for (IAnalyticsListener* listener : listeners) {
        // Caught per listener, so that a parameter of the wrong type, for which some adapters
        // throw, does not stop the loop.
        try {
            listener->Send(event);
        } catch (const std::exception& error) {
            LogError("[AnalyticsService] Analytics send error (eventName = {}): {}\n\n{}:\nin the listener {}",
                     event.name, error.what(), ShortClassName(typeid(error)), listener->Id());
        }
    }
}

void OrvaneAnalyticsDebugger::Send(const OrvaneAnalyticsEvent& event) {
    if (IsEnabled() && (filter.empty() || Contains(filter, event.name)))
        LogInfo("{}: {}", event.name, event.map.ToJson());
}

}  // namespace Orvalib
