#include "framework/server/ConnectionChecker.h"

#include "engine/core/Frame.h"

namespace Orvalib {

void ConnectionChecker::Init(std::string connectionCheckerUrl) {
    url = std::move(connectionCheckerUrl);
    if (url.empty()) keepDisconnected = true;
    untilDestroyed += Frame::Current().PauseEvent.Subscribe([this](bool paused) {
        if (paused) return;
        initialized = false;
        StopRoutine(checking);
        checking = StartRoutine(CheckUntilAwake());
    });
}

Routine ConnectionChecker::DoStart() {
    co_await CheckConnection(2, 5);
    if (!std::exchange(initialized, true)) checking = StartRoutine(CheckUntilAwake());
}

void ConnectionChecker::OnUpdate() {
    if (keepDisconnected) {
        initialized = true;
        EndCheck(false);
    } else if (initialized && !checking && clocks.engine > lastCheckTime + checkInterval) {
        checking = StartRoutine(CheckConnection());
    }
}

// The network of a device that wakes up needs some seconds itself.
Routine ConnectionChecker::CheckUntilAwake() {
    awakeAt = clocks.engine + 10;
    co_await CheckConnection();
    while (!connected && !keepDisconnected && clocks.engine < awakeAt) {
        co_await Seconds(1);
        co_await CheckConnection();
    }
    initialized = true;
}

// An answer that is more than half here gets extra time.
Routine ConnectionChecker::CheckConnection(double timeWaitResponse, double maxWaitTime) {
    if (keepDisconnected) co_return EndCheck(false);
    const EngineMoment began = clocks.engine;
    Http::Request request = Http::Get(url);
    for (double elapsed = clocks.engineDelta; !request.IsDone(); elapsed += clocks.engineDelta) {
        if (HasAnsweredSince(began) || elapsed >= (request.Progress() > 0.5 ? maxWaitTime : timeWaitResponse)) break;
        co_await NextFrame();
    }
    const bool success = request.IsDone() && !request.Failed();
    if (!request.IsDone()) StartRoutine(TakeLateAnswer(std::move(request)));
    if (HasAnsweredSince(began)) co_return;
    if (!success && clocks.engine >= awakeAt) LogWarning("Connection lost");
    EndCheck(success);
}

Routine ConnectionChecker::TakeLateAnswer(Http::Request request) {
    co_await Until([&] { return request.IsDone(); });
    if (!request.Failed()) EndCheck(true);
}

void ConnectionChecker::EndCheck(bool success) {
    const bool isConnected = success && !keepDisconnected;
    lastCheckTime = clocks.engine;
    initialized |= isConnected;
    if (std::exchange(connected, isConnected) != isConnected)
        (isConnected ? ConnectionGotEvent : ConnectionLostEvent).Raise();
}

}  // namespace Orvalib
