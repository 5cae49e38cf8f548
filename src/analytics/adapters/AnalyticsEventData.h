#pragma once

#include "analytics/AnalyticsValue.h"
#include "analytics/SessionTracker.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

// One event as the backend gets it. The columns with two underscores let it count without opening the data: who did
// it (subject), to what (object), and what came of it (result).
struct AnalyticsEventData : BaseRequestData {
    template <class T>
    using Column = std::optional<std::vector<T>>;

    // An event with the device, the build and the session filled in.
    static AnalyticsEventData OfThisMoment(std::string category, std::string name);

    std::string clientVersion;
    int versionCode = 0;
    std::optional<std::string> installTrackingId;
    LifeSpanStatus lifespanStatus;
    std::optional<std::string> sessionId;  // none before the first session of the run has started
    std::int64_t sessionStartTime = 0;
    int sessionIndex = 0;
    std::string connectionType;
    AnalyticsValue gameStatus;
    AnalyticsValue currentLevel;
    std::optional<std::string> levelSessionId;
    std::string platform;
    std::string eventType;
    std::string eventName;
    AnalyticsValue eventData;
    int utcOffset = 0;  // always 0: the field takes only the part of the offset below a second
    AnalyticsValue abTestGroups;

    Column<std::string> subject__type, subject__class, subject__id;
    Column<double> subject__amountFloat;
    Column<std::int64_t> subject__amountInt;
    Column<std::vector<int>> subject__position;

    Column<std::string> object__type, object__class, object__id;
    Column<double> object__amountFloat;
    Column<std::int64_t> object__amountInt;
    Column<std::vector<int>> object__position;

    std::optional<std::string> event_method;
    std::optional<double> event_duration;

    Column<std::string> result__type, result__class;
    Column<double> result__amountFloat;
    Column<std::int64_t> result__amountInt;
    Column<std::vector<int>> result__position;

    Column<std::string> custom_props__key, custom_props__value;

    FIELDS(AnalyticsEventData, clientVersion, versionCode, installTrackingId, lifespanStatus, sessionId,
           sessionStartTime, sessionIndex, connectionType, gameStatus, currentLevel, levelSessionId, platform,
           eventType, eventName, eventData, utcOffset, abTestGroups, subject__type, subject__class, subject__id,
           subject__amountFloat, subject__amountInt, subject__position, object__type, object__class, object__id,
           object__amountFloat, object__amountInt, object__position, event_method, event_duration, result__type,
           result__class, result__amountFloat, result__amountInt, result__position, custom_props__key,
           custom_props__value, Inherited<BaseRequestData>(*this))
};

}  // namespace Orvalib
