#pragma once

#include <optional>

#include "engine/core/Event.h"
#include "engine/data/OrderedMap.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {
class BackendServer;
}

namespace App {

class DebugServerTimeProvider;

// The backend's clock: live events and subscriptions go by it, whatever the device's own shows.
class IServerTimeProvider {
public:
    // Unix milliseconds, counted from 0 until the server has told its time.
    virtual ServerMoment Time() const = 0;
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

// Asks the backend for its time now and then, and counts real time in between. After a failure it asks again as soon as
// the backend answers anything else.
class ServerTimeSynchronizer final : public IServerTimeProvider {
public:
    static constexpr double SyncActiveInterval = 30;   // seconds from an answer to the next request
    static constexpr double SyncInactiveInterval = 5;  // after a failure, and before the first answer
    static constexpr int RetryLimit = 3;

    ServerTimeSynchronizer(RoutineHolder& routineRunner, Orvalib::BackendServer& connection)
        : routineRunner(routineRunner), connection(connection) {}

    ServerMoment Time() const override;
    bool IsUpToDate() const override { return IsKnown() && !afterSleep; }
    bool IsActive() const override { return isActive; }

    // After a sleep nobody knows how much time has passed, so the first failure makes the clock inactive.
    void Start(bool afterSleep);
    void Stop(bool setInactive);

private:
    Routine Count();
    Routine Sync();
    void SetActive(bool active);

    RoutineHolder& routineRunner;
    Orvalib::BackendServer& connection;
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
class TimeSyncManager : public Orvalib::BaseAppModule {
public:
    // The server's clock and the developers' adjustable one exist once the module is initialized. In a development
    // build they are the same object.
    IServerTimeProvider& Provider();
    DebugServerTimeProvider& DebugProvider() { return *debugProvider; }

    void SetEnabled(const void* user, bool value);

    Routine Init() override;

private:
    void UpdateRunning();

    std::optional<ServerTimeSynchronizer> synchronizer;
    std::shared_ptr<DebugServerTimeProvider> debugProvider;
    OrderedSet<const void*> users;
};

}  // namespace App
