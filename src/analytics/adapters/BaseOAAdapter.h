#pragma once

#include <map>

#include "analytics/IAnalyticsListener.h"
#include "analytics/OrvaneAnalyticsEvent.h"
#include "analytics/mapping/OrvaneAnalyticsConfig.h"
#include "engine/core/Object.h"

namespace Orvalib {

// Which values a destination takes. One that it does not take is logged and left out; the event still goes.
struct OAValueRules {
    bool allowObjects = false;  // lists and maps
    bool allowNullValue = false;
    bool allowEmptyStringValue = false;
};

// One event as one adapter sends it.
struct OAEventHandler {
    // The destination's parameters: only what the mappings give.
    OAEventParameters FilterParams(const OAEventParameters& source) const;

    std::string service;  // the adapter's object, for the log
    std::string name;
    std::string category;
    std::vector<OrvaneAnalyticsFieldMapEntry> fieldsMap;
    OAValueRules rules;

private:
    OAEventParameters* ContainerOf(const ASTExpression::Path& path, OAEventParameters& result) const;
    bool ValidateValue(const std::string& field, const AnalyticsValue& value) const;
};

// A destination that gets the events which its part of the configuration names, in the shape given there. It sends
// nothing before it is initialized, or while it is disabled.
class BaseOAAdapter : public Component, public IAnalyticsListener {
public:
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;
    void Send(const OrvaneAnalyticsEvent& event) override;
    bool IsInitialized() const { return isInitialized; }

    bool debug = false;  // logs what it sends

    FIELDS(BaseOAAdapter, debug)

protected:
    using Renames = std::map<std::string_view, std::string_view>;

    // Hands one event over, under the destination's name for it.
    virtual void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) = 0;

    virtual OAValueRules Rules() const { return {}; }
    // Renames of events, and of fields by their whole path, into the words that the destination expects.
    virtual Renames GetEventsMap() const { return {}; }
    virtual Renames GetParametersMap() const { return {}; }

    OrderedMap<std::string, OAEventHandler> eventHandlers;  // by the name that senders use

private:
    OAEventHandler MakeHandler(const std::string& eventName, const OrvaneAnalyticsEventConfig& config) const;

    OACategoryFilter categoryFilter;
    bool isInitialized = false;
};

}  // namespace Orvalib
