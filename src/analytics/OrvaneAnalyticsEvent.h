/*
 * Carries one occurrence from its sender through the analytics service to the listeners, as a name
 * and a map of parameters. The configured adapters look up their settings by this exact name and
 * drop an event for which they have no entry. Parameters can still be added after construction,
 * until the event is sent.
 */
#pragma once

#include "analytics/AnalyticsValue.h"

namespace Orvalib {

// Something that happened, for those who count it: a name and its parameters.
struct OrvaneAnalyticsEvent {
    explicit OrvaneAnalyticsEvent(std::string_view name, OAEventParameters parameters = {})
        : name(name), map(std::move(parameters)) {}

    AnalyticsValue& operator[](std::string_view key) { return map[key]; }

    std::string name;
    OAEventParameters map;
};

using OACustomEvent = OrvaneAnalyticsEvent;

// The names that outside services have methods of their own for.
namespace OAEventName {

inline constexpr std::string_view Purchase = "purchase";
inline constexpr std::string_view Progress = "progress";
inline constexpr std::string_view ResourceGot = "resourceGot";
inline constexpr std::string_view ResourceSpent = "resourceSpent";
inline constexpr std::string_view Error = "error";
inline constexpr std::string_view TutorialStart = "tutorialStart";
inline constexpr std::string_view TutorialComplete = "tutorialComplete";
inline constexpr std::string_view LevelStart = "levelStart";
inline constexpr std::string_view LevelEnd = "levelEnd";

// Kept by hand: a new name above has to be added here as well.
inline constexpr std::string_view ALL[] = {Purchase,      Progress,         ResourceGot, ResourceSpent, Error,
                                           TutorialStart, TutorialComplete, LevelStart,  LevelEnd};

}  // namespace OAEventName

// Adds no fields of its own, so handling it as the base type loses nothing. Its parameters hold a
// price but no revenue; an adapter that reads revenue depends on the field mapping to supply it.
struct OAPurchaseEvent : OACustomEvent {
    OAPurchaseEvent(std::string_view productId, float price, int count)
        : OACustomEvent(OAEventName::Purchase, {{"productId", productId}, {"price", price}, {"count", count}}) {}

    void SetContext(std::string_view context) { map["context"] = context; }
};

struct OAProgressEvent : OACustomEvent {
    OAProgressEvent() : OACustomEvent(OAEventName::Progress) {}
};

}  // namespace Orvalib
