#include "app/TimeSyncManager.h"

#include <cmath>

#include "app/AppManager.h"
#include "app/DebugServerTimeProvider.h"
#include "engine/core/Frame.h"
#include "engine/data/IsoDateTime.h"
#include "framework/GameConfig.h"
#include "framework/server/BackendServer.h"

using namespace Orvalib;

namespace App {
namespace {

struct TimeSyncResponse {
    std::int64_t timestamp = 0;
    FIELDS(TimeSyncResponse, timestamp)
};

class TimeSyncRequest : public ServerRequest<TimeSyncResponse> {
public:
    TimeSyncRequest() : ServerRequest(RequestKind::time) {}

private:
    // A computer with an empty battery starts in 2010, and a time beyond all dates would end every event.
    bool ValidateResponse(const TimeSyncResponse& answer) const override {
        constexpr std::int64_t beginOf2026 = 1'767'225'600'000;
        return answer.timestamp >= beginOf2026 && answer.timestamp <= IsoDateTime::latest;
    }
};

}  // namespace

ServerMoment ServerTimeSynchronizer::Time() const {
    return lastServerTimestamp + std::llround(timeFromLastSuccessSync * TimeTools::SECOND);
}

void ServerTimeSynchronizer::Start(bool slept) {
    retryCount = 0;
    afterSleep |= slept;
    if (counting) return;
    timeFromLastSync = timeFromLastSuccessSync = 0;
    counting = routineRunner.StartRoutine(Count());
    syncing = routineRunner.StartRoutine(Sync());
}

void ServerTimeSynchronizer::Stop(bool setInactive) {
    if (!counting) return;
    routineRunner.StopRoutine(counting);
    routineRunner.StopRoutine(syncing);
    if (setInactive) SetActive(false);
}

Routine ServerTimeSynchronizer::Count() {
    while (true) {
        co_await NextFrame();
        timeFromLastSync += clocks.realDelta;
        timeFromLastSuccessSync += clocks.realDelta;
        const double interval = retryCount == 0 && IsKnown() ? SyncActiveInterval : SyncInactiveInterval;
        const bool isReachableAgain = retryCount > 0 && connection.connectionChecker->HasAnsweredSince(lastFailure);
        if ((timeFromLastSync >= interval || isReachableAgain) && !syncing)
            syncing = routineRunner.StartRoutine(Sync());
    }
}

Routine ServerTimeSynchronizer::Sync() {
    TimeSyncRequest request;
    co_await connection.SendRoutine(&request);
    timeFromLastSync = 0;
    if (request.Success()) {
        lastServerTimestamp = {request.response.timestamp};
        timeFromLastSuccessSync = 0;
        retryCount = 0;
        afterSleep = false;
        TimeUpdatedEvent.Raise();
    } else {
        ++retryCount;
        lastFailure = clocks.engine;
    }
    if (counting) SetActive(retryCount < RetryLimit && !afterSleep);  // unless a handler has stopped the clock
}

void ServerTimeSynchronizer::SetActive(bool active) {
    if (std::exchange(isActive, active) != active) ActiveChangeEvent.Raise(active);
}

APP_MODULE(TimeSyncManager, timeSyncManager, connectionStarter)

Routine TimeSyncManager::Init() {
    synchronizer.emplace(*this, *AppManager::connection);
    debugProvider = std::make_shared<DebugServerTimeProvider>(*synchronizer);
    untilDestroyed += Frame::Current().PauseEvent.Subscribe([this](bool paused) {
        if (paused) synchronizer->Stop(false);
        else synchronizer->Start(true);
    });
    co_await BaseAppModule::Init();
    UpdateRunning();
}

IServerTimeProvider& TimeSyncManager::Provider() {
    if (debugProvider && GameConfig::buildConfig.DevBuild()) return *debugProvider;
    return synchronizer.value();
}

void TimeSyncManager::SetEnabled(const void* user, bool value) {
    if (value) users.Add(user);
    else users.Remove(user);
    if (IsInitialized()) UpdateRunning();
}

void TimeSyncManager::UpdateRunning() {
    if (users.IsEmpty()) synchronizer->Stop(true);
    else synchronizer->Start(false);
}

}  // namespace App
