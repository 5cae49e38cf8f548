#pragma once

#include <string>

#include "engine/core/Event.h"
#include "engine/data/Types.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/PKey.h"

namespace Orvalib {

class BaseAnalyticsManager;

// Times are milliseconds. Active time is that between touches which follow each other closely.
struct LifeSpanStatus {
    std::int64_t duration = 0;
    std::int64_t activeTime = 0;

    FIELDS(LifeSpanStatus, duration, activeTime)
};

// The latest visit to one place.
struct SessionLocationInfo {
    std::string name;
    std::int64_t duration = 0;
    std::int64_t activeTime = 0;

    FIELDS(SessionLocationInfo, name, duration, activeTime)
};

// Divides play into sessions, counts and measures them, and reports their start and their end. A session ends with the
// run, which the next run reports, or with a long gap between two frames.
class SessionTracker : public BaseAppModule {
public:
    // The events that it sends.
    static constexpr std::string_view appInstall = "appInstall", sessionStart = "sessionStart",
                                      sessionFinish = "sessionFinish";

    const std::string& Id() const { return id; }
    int Index() const { return session.index; }  // the first is 1
    UnixMoment StartTimestamp() const { return session.start; }
    LifeSpanStatus Lifespan() const { return lifeSpanStatus; }  // of all sessions together

    void SetCurrentLocation(std::string name) { locationInfo = {std::move(name)}; }

    Event<int> OnSessionIndexChanged;

    int sessionDeadTime = 5;      // minutes
    int activeTimeCooldown = 30;  // seconds
    float sessionPing = 5;        // seconds between two saves

    FIELDS(SessionTracker, sessionDeadTime, activeTimeCooldown, sessionPing)

    Routine Init() override;

private:
    struct SessionInfo {
        UnixMoment start;
        std::int64_t duration = 0;
        std::int64_t activeTime = 0;  // goes on from session to session
        bool online = false;          // at any time
        int index = 0;
        std::string device;
        OrderedMap<std::string, SessionLocationInfo> locations;

        FIELDS(SessionInfo, start, duration, activeTime, online, index, device, locations)
    };

    virtual BaseAnalyticsManager& Analytics() const = 0;

    Routine BeginWithAnalytics(bool hasEarlierSession);
    void StartSession();
    void FinishSession();
    Routine CountDuration();
    Routine CountActiveTime();
    void AddTime(std::int64_t duration, std::int64_t activeTime);
    Routine SaveRegularly();

    PKey persistenceKey, persistenceKeyLifeSpan;
    std::string id;
    SessionInfo session;
    LifeSpanStatus lifeSpanStatus;
    SessionLocationInfo locationInfo{"Loading"};
    bool forceSave = false;
};

}  // namespace Orvalib
