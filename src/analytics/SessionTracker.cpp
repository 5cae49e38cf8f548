/*
 * Measures play time per session, per place and over all sessions, and reports sessions as events.
 * Init loads the saved state; BeginWithAnalytics then waits for analytics, reports the session of
 * the earlier run and opens a new one. Only after that do the endless routines start that count
 * frames, count touches and save. The counters meet in AddTime, which keeps the three sets of
 * totals in step. Since the end of a run is not reported as it happens, the last regular save is
 * what the next run can report.
 */
#include "analytics/SessionTracker.h"

#include "analytics/BaseAnalyticsManager.h"
#include "engine/core/Random.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {
namespace {

// Moves the mark up to now. The player may have set the clock back.
std::int64_t TakeTimeSince(UnixMoment& mark, std::string_view what) {
    const std::int64_t delta = TimeTools::Now() - std::exchange(mark, TimeTools::Now());
    // The mark has already moved, so a clock set back by an hour costs only this one interval, and
    // counting goes on from the new time.
    if (delta < 0) LogWarning("{} time delta < 0, ignore", what);
    return std::max<std::int64_t>(delta, 0);
}

}  // namespace

Routine SessionTracker::Init() {
    // Only ever sets the flag: losing the connection later does not clear it within the session.
    untilDestroyed +=
        BaseAppManager::connection->ConnectionStatus.Subscribe([this](bool online) { session.online |= online; });
    persistenceKey = PKey::Create("sessionTracker", PKey::Type::Game);
    // Saved totals are found under this exact spelling; changing it would leave the existing ones
    // unread.
    persistenceKeyLifeSpan = PKey::Create("lifspanTracker", PKey::Type::Game);
    PersistenceManager::TryLoad(lifeSpanStatus, persistenceKeyLifeSpan);
    const bool hasEarlierSession = PersistenceManager::TryLoad(session, persistenceKey);
    // Not awaited, so Init ends without waiting for analytics. Until they are ready, Id() is empty
    // and Index() is still that of the earlier run, or 0.
    StartRoutine(BeginWithAnalytics(hasEarlierSession));
    isInitialized = true;
    co_return;
}

Routine SessionTracker::BeginWithAnalytics(bool hasEarlierSession) {
    const bool wasOnline = session.online;  // a connection that comes now belongs to the new session
    co_await Until([this] { return Analytics().IsInitialized(); });
    session.online = wasOnline;
    // Has to come before StartSession, which overwrites the loaded session.
    if (hasEarlierSession) FinishSession();
    StartSession();
    // Index 1 means that no earlier session was loaded: the default 0 was raised by one in
    // StartSession.
    if (session.index == 1) {
        const Device& device = Device::Current();
        Analytics().Send(OACustomEvent(appInstall, {{"device", device.deviceModel},
                                                    {"graphicMemory", device.graphicsMemorySize},
                                                    {"systemMemory", device.systemMemorySize}}));
    }
    StartRoutine(CountDuration());
    StartRoutine(CountActiveTime());
    StartRoutine(SaveRegularly());
}

void SessionTracker::StartSession() {
    id = Random::Cosmetic().Guid();
    // The right side is built from the old session before it is replaced. What is not named starts
    // afresh, so duration is 0 and locations is empty, while activeTime is carried over and index
    // 4 becomes 5.
    session = {.start = TimeTools::Now(),
               .activeTime = session.activeTime,
               .online = BaseAppManager::connection->IsOnline(),
               .index = session.index + 1,
               .device = Device::Current().operatingSystem};
    // Same place, but with its times back at zero, so that the new session does not inherit time
    // spent there in the old one.
    SetCurrentLocation(locationInfo.name);
    // Gets the new index to the disk without waiting for sessionPing; a run that ended before that
    // would otherwise use the same index again.
    forceSave = true;
    OnSessionIndexChanged.Raise(session.index);
    Analytics().Send(OACustomEvent(sessionStart));
}

void SessionTracker::FinishSession() {
    std::vector<SessionLocationInfo> locations;
    for (const auto [name, location] : session.locations) locations.push_back(location);
    Analytics().Send(OACustomEvent(sessionFinish, {{"duration", session.duration},
                                                   {"index", session.index},
                                                   {"online", session.online},
                                                   {"device", session.device},
                                                   {"locations", locations}}));
}

Routine SessionTracker::CountDuration() {
    for (UnixMoment lastFrame = TimeTools::Now();;) {
        co_await NextFrame();
        const std::int64_t delta = TakeTimeSince(lastFrame, "duration");
        // With the default of 5, a gap of exactly 5 minutes still counts as play. One of 6 minutes
        // ends the session and is added to neither the old one nor the new one.
        if (delta <= sessionDeadTime * TimeTools::MINUTE) {
            AddTime(delta, 0);
        } else {
            FinishSession();
            StartSession();
        }
    }
}

Routine SessionTracker::CountActiveTime() {
    const auto isTouched = [] { return Input::Current().IsPointerHeld(); };
    // Time before the first touch is not active time.
    co_await Until(isTouched);
    for (UnixMoment lastTouch = TimeTools::Now();;) {
        co_await Until(isTouched);
        const std::int64_t delta = TakeTimeSince(lastTouch, "active");
        // With the default of 30, touches 10 seconds apart add 10 seconds. Touches 40 seconds
        // apart add nothing, and the next interval is measured from the later one.
        if (delta < activeTimeCooldown * TimeTools::SECOND) AddTime(0, delta);
    }
}

void SessionTracker::AddTime(std::int64_t duration, std::int64_t activeTime) {
    const auto addTo = [&](auto& times) {
        times.duration += duration;
        times.activeTime += activeTime;
    };
    addTo(session);
    addTo(locationInfo);
    addTo(lifeSpanStatus);
    session.locations[locationInfo.name] = locationInfo;
}

Routine SessionTracker::SaveRegularly() {
    for (EngineMoment lastSave = clocks.engine;; co_await NextFrame()) {
        // The flag is read and cleared first, so one request gives one save. The continue still
        // passes through NextFrame in the loop header, so waiting does not block the frame.
        if (!std::exchange(forceSave, false) && clocks.engine - lastSave <= sessionPing) continue;
        lastSave = clocks.engine;
        PersistenceManager::Save(session, persistenceKey, true);
        PersistenceManager::Save(lifeSpanStatus, persistenceKeyLifeSpan, true);
    }
}

}  // namespace Orvalib
