#pragma once

#include <optional>

#include "engine/core/Event.h"
#include "engine/data/OrderedMap.h"
#include "framework/persistence/ModuleWithState.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {
class BackendServer;
}

namespace App {

class DebugServerTimeProvider;

// The backend's clock, less its leaps: live events and subscriptions go by it. A computer may start in 2010, and a
// backend may move to another machine. What a player has begun goes on then as if nothing had happened.
class IServerTimeProvider {
public:
    // Unix milliseconds, counted from 0 until the server has told its time.
    virtual ServerMoment Time() const = 0;
    // The days that it has left out, in milliseconds. Each leap changes them.
    virtual std::int64_t Leaps() const { return 0; }
    // When this clock reaches a date that the tables give.
    ServerMoment When(ServerMoment date) const { return date - Leaps(); }
    bool IsKnown() const { return Time().value > 365 * Orvalib::TimeTools::DAY; }
    // Whether the server has told its time since the game last slept. Until then the clock shows a time before that.
    virtual bool IsUpToDate() const { return IsKnown(); }
    // Whether the time can be trusted now.
    virtual bool IsActive() const = 0;

    Event<bool> ActiveChangeEvent;
    Event<> TimeUpdatedEvent;

protected:
    ~IServerTimeProvider() = default;
};

struct ServerClockState {
    ServerMoment latest;     // what the server told last
    std::int64_t leaps = 0;  // the days by which its clock has leapt in all, in milliseconds

    FIELDS(ServerClockState, latest, leaps)
};

// Asks the backend for its time now and then, and counts real time in between. After a failure it asks again as soon as
// the backend answers anything else.
class ServerTimeSynchronizer final : public IServerTimeProvider {
public:
    // Nobody can tell a long absence from a clock that was set. Who comes once a week is away; more than this between
    // two answers, or less than nothing by as much, is a leap, in which only the time of day moves on.
    static constexpr std::int64_t longestAbsence = 8 * Orvalib::TimeTools::DAY;
    static constexpr double SyncActiveInterval = 30;   // seconds from an answer to the next request
    static constexpr double SyncInactiveInterval = 5;  // after a failure, and before the first answer
    static constexpr int RetryLimit = 3;

    ServerTimeSynchronizer(RoutineHolder& routineRunner, Orvalib::BackendServer& connection, ServerClockState& state)
        : routineRunner(routineRunner), connection(connection), state(state) {}

    ServerMoment Time() const override;
    std::int64_t Leaps() const override { return state.leaps; }
    bool IsUpToDate() const override { return IsKnown() && !afterSleep; }
    bool IsActive() const override { return isActive; }

    // After a sleep nobody knows how much time has passed, so the first failure makes the clock inactive.
    void Start(bool afterSleep);
    void Stop(bool setInactive);

private:
    Routine Count();
    Routine Sync();
    void NoteLeap(ServerMoment told);
    void SetActive(bool active);

    RoutineHolder& routineRunner;
    Orvalib::BackendServer& connection;
    ServerClockState& state;
    RoutineRef counting, syncing;
    bool isActive = true;
    double timeFromLastSync = 0;
    double timeFromLastSuccessSync = 0;
    ServerMoment lastServerTimestamp;
    bool afterSleep = false;
    int retryCount = 0;  // failures in a row
    EngineMoment lastFailure;
};

// Offers the backend's clock, and keeps it in step for as long as someone asks for that.
class TimeSyncManager : public Orvalib::ModuleWithState<ServerClockState> {
public:
    TimeSyncManager() : ModuleWithState("ServerClock") {}

    // The server's clock and the developers' adjustable one exist once the module is initialized. In a development
    // build they are the same object.
    IServerTimeProvider& Provider();
    DebugServerTimeProvider& DebugProvider() { return *debugProvider; }

    // What the clock showed at the server's latest answer, also in an earlier run.
    ServerMoment LatestTime() const { return synchronizer->When(Saved().latest); }

    void SetEnabled(const void* user, bool value);

    std::vector<BaseAppModule*> Dependencies() const override;
    Routine Init() override;

private:
    void UpdateRunning();

    std::optional<ServerTimeSynchronizer> synchronizer;
    std::shared_ptr<DebugServerTimeProvider> debugProvider;
    OrderedSet<const void*> users;
};

}  // namespace App
