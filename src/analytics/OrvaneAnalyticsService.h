#pragma once

#include "analytics/IAnalyticsListener.h"
#include "engine/core/Object.h"
#include "engine/data/Types.h"

namespace Orvalib {

struct OrvaneAnalyticsConfig;

// Hands every event to every destination: those that are active on its object or below it when it is initialized, in
// the order of the tree. One that fails costs the others nothing, and the sender never hears of it.
class OrvaneAnalyticsService : public Component {
public:
    // Initialises all listeners in parallel and ends when the last is ready. Until then events are dropped.
    Routine Init(OrvaneAnalyticsConfig config, OACategoryFilter categoryFilter);
    void SetUserId(const std::string& id);
    void Send(const OrvaneAnalyticsEvent& event);

private:
    std::vector<IAnalyticsListener*> listeners;
    bool isInitialized = false;
};

// Writes events into the log while it is enabled, also those that no adapter takes.
class OrvaneAnalyticsDebugger : public Component, public IAnalyticsListener {
public:
    std::string_view Id() const override { return "debug"; }
    Routine Init(OrvaneAnalyticsAdapterConfig, OACategoryFilter) override { co_return; }
    void Send(const OrvaneAnalyticsEvent& event) override;

    std::vector<std::string> filter;  // the names to log; empty: all

    FIELDS(OrvaneAnalyticsDebugger, filter)
};

}  // namespace Orvalib
