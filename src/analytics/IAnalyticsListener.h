#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "analytics/mapping/OrvaneAnalyticsConfig.h"
#include "engine/core/Routine.h"

namespace Orvalib {

struct OrvaneAnalyticsEvent;

// The categories of events that nobody gets.
struct OACategoryFilter {
    bool CheckIgnore(const std::string& category) const { return std::ranges::count(ignoreCategories, category) > 0; }

    std::vector<std::string> ignoreCategories;
};

// A destination of events: a component below the service.
class IAnalyticsListener {
public:
    virtual std::string_view Id() const = 0;  // names its part of the configuration
    virtual void SetUserId(const std::string&) {}
    // Starts the listener. The caller keeps the arguments alive until the routine has ended.
    virtual Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) = 0;
    virtual void Send(const OrvaneAnalyticsEvent& event) = 0;

protected:
    ~IAnalyticsListener() = default;
};

}  // namespace Orvalib
