#include "framework/server/ConnectionChecker.h"

#include "engine/core/ScopeExit.h"
#include "engine/device/Http.h"

namespace Orvalib {

void ConnectionChecker::Init(std::string connectionCheckerUrl) {
    url = std::move(connectionCheckerUrl);
    if (url.empty()) keepDisconnected = true;
}

Routine ConnectionChecker::ForceCheckConnection() {
    StopRoutine(periodicCheck);
    co_await DoStart();
}

void ConnectionChecker::OnUpdate() {
    if (keepDisconnected) {
        StopRoutine(periodicCheck);
        EndCheck(false);
    } else if (initialized && runningChecks == 0 && clocks.engine > lastCheckTime + checkInterval) {
        periodicCheck = StartRoutine(CheckConnection(10, 20));
    }
}

// An answer that is more than half here gets extra time.
Routine ConnectionChecker::CheckConnection(double timeWaitResponse, double maxWaitTime) {
    if (keepDisconnected) co_return EndCheck(false);
    ++runningChecks;
    const ScopeExit ended([self = Ref(this)] {
        if (self) --self->runningChecks;  // who forces a check runs it as a routine of their own, and may outlive this
    });

    const Http::Request request = Http::Get(url);
    for (double elapsed = clocks.engineDelta; !request.IsDone(); elapsed += clocks.engineDelta) {
        if (elapsed >= (request.Progress() > 0.5 ? maxWaitTime : timeWaitResponse)) break;
        co_await NextFrame();
    }
    const bool success = request.IsDone() && !request.Failed() && !keepDisconnected;
    if (!success) LogWarning("Connection lost");
    EndCheck(success);
}

void ConnectionChecker::EndCheck(bool success) {
    lastCheckTime = clocks.engine;
    initialized = true;
    if (std::exchange(connected, success) != success) (success ? ConnectionGotEvent : ConnectionLostEvent).Raise();
}

}  // namespace Orvalib
