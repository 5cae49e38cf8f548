/*
 * Turns the game's events into the names and parameters that one destination expects. Init builds
 * a handler for each configured event with the renames already applied; Send finds it by the
 * sender's name, filters the parameters through it and passes the result to the derived class's
 * Deliver. A derived Init has to await the one here, because Send stays silent until it has ended.
 */
#include "analytics/adapters/BaseOAAdapter.h"

#include "engine/core/Log.h"

namespace Orvalib {

OAEventParameters OAEventHandler::FilterParams(const OAEventParameters& source) const {
    OAEventParameters result;
    // Runs over the mappings and not over the source, so a parameter that no mapping mentions does
    // not reach the destination. If two mappings write the same path, the later one wins.
    for (const auto& [path, extractor] : fieldsMap) {
        // Without an extractor, the path to write is also the path to read.
        AnalyticsValue value =
            extractor ? extractor->Evaluate(source) : ASTExpression{.fieldNames = path}.Evaluate(source);
        // A missing value is skipped without a log entry, while null goes on to the rules. An
        // empty path has to stop here, since ContainerOf takes size() - 1 and back() needs an
        // element.
        if (value.IsUndefined() || path.empty()) continue;
        OAEventParameters* container = ContainerOf(path, result);
        if (container && ValidateValue(path.back(), value)) (*container)[path.back()] = std::move(value);
    }
    return result;
}

// The map that holds the last name of a path. Those on the way are made where they are missing.
OAEventParameters* OAEventHandler::ContainerOf(const ASTExpression::Path& path, OAEventParameters& result) const {
    // A nested path makes maps, so it needs allowObjects. Asking before the loop leaves no empty
    // maps behind in the result.
    if (path.size() > 1 && !ValidateValue(path[0], OAEventParameters())) return nullptr;
    OAEventParameters* container = &result;
    // For the path a.b.c this makes a and then b inside it, and returns the map of b, into which
    // the caller writes c. A path of one name skips the loop and gives the result itself.
    for (const std::string& name : path | std::views::take(path.size() - 1)) {
        if (!container->Find(name)) (*container)[name] = OAEventParameters();
        container = (*container)[name].As<AnalyticsValue::Map>();
        // An earlier mapping has put a plain value where this path needs a map. The null makes
        // FilterParams leave the new value out and keep the old one.
        if (!container) {
            LogError("[{}] [field: '{}'] Trying add field {} to incorrect object of type Dictionary", service,
                     fmt::join(path, "."), name);
            break;
        }
    }
    return container;
}

bool OAEventHandler::ValidateValue(const std::string& field, const AnalyticsValue& value) const {
    const bool isObject = value.As<AnalyticsValue::List>() || value.As<AnalyticsValue::Map>();
    const bool isEmptyText = value.As<std::string>() && value.As<std::string>()->empty();
    const bool restricted = (isObject && !rules.allowObjects) || (value.IsNull() && !rules.allowNullValue) ||
                            (isEmptyText && !rules.allowEmptyStringValue);
    if (restricted)
        LogInfo("[{0}] field <{1}> received restricted value type: {2}", service, field,
                isEmptyText ? "empty string" : value.TypeName());
    return !restricted;
}

Routine BaseOAAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter filter) {
    categoryFilter = filter;
    eventHandlers.Clear();
    // A skipped event gets no handler, so Send drops it just like one that is not configured.
    for (const auto [name, event] : config.eventConfigs)
        if (!event.skip) eventHandlers[name] = MakeHandler(name, event);
    co_await NextFrame();
    isInitialized = true;
}

void BaseOAAdapter::Send(const OrvaneAnalyticsEvent& event) {
    if (!isInitialized || !IsEnabled()) return;
    const OAEventHandler* handler = eventHandlers.Find(event.name);
    // Checked before filtering, so an ignored event costs no evaluation and logs no restricted
    // values.
    if (!handler || categoryFilter.CheckIgnore(handler->category)) return;
    OAEventParameters parameters = handler->FilterParams(event.map);
    if (debug) LogInfo("{} [{}]:{}", Object().name, handler->name, parameters.ToJson());
    Deliver(handler->category, handler->name, std::move(parameters));
}

OAEventHandler BaseOAAdapter::MakeHandler(const std::string& eventName,
                                          const OrvaneAnalyticsEventConfig& config) const {
    // Holds a copy of the configured fields, so the renames below do not touch the configuration.
    // The values have to follow the order of the members of OAEventHandler.
    OAEventHandler handler{Object().name, config.name.empty() ? eventName : config.name, config.category, config.fields,
                           Rules()};
    const Renames events = GetEventsMap();
    const Renames parameters = GetParametersMap();
    // Looks for the configured name, not the sender's. With the mobile adapter's map,
    // tutorialStart without a name of its own becomes tutorial_begin, but configured as intro it
    // stays intro.
    if (const auto renamed = events.find(handler.name); renamed != events.end()) handler.name = renamed->second;
    for (OrvaneAnalyticsFieldMapEntry& entry : handler.fieldsMap) {
        const auto renamed = parameters.find(fmt::to_string(fmt::join(entry.fieldPath, ".")));
        // The whole path gives way to a single name, so a nested field that is renamed moves to
        // the top level.
        if (renamed != parameters.end()) entry.fieldPath = {std::string(renamed->second)};
    }
    return handler;
}

}  // namespace Orvalib
