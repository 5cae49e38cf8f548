#pragma once

#include "engine/core/Event.h"
#include "engine/device/Http.h"
#include "framework/modules/BaseComponent.h"

namespace Orvalib {

// Knows whether the backend can be reached. It fetches the backend's own page at the start and when the player comes
// back, each second for ten seconds if it fails, and half a minute after the last answer or failure. On a slow line an
// answer that comes late is still an answer.
class ConnectionChecker : public BaseComponent {
public:
    // Without an address there is no backend, and the game stays offline.
    void Init(std::string connectionCheckerUrl);

    // Ends with the answer or the failure, or once the patience for them is over: then the game counts as offline until
    // something is answered.
    Routine CheckConnection(double timeWaitResponse = 10, double maxWaitTime = 20);
    // With little patience. The periodic checks begin after this one.
    Routine DoStart();
    void RunCheckConnection() { StartRoutine(DoStart()); }

    // The backend has answered a request.
    void ReportAnswer() { EndCheck(true); }
    // Goes offline until the next check. For when the check's page answers but the backend behind it does not.
    void ReportLost() { EndCheck(false); }

    bool Connected() const { return connected; }
    // Whether that is known. It is not before the first check has ended, or just after the player has come back.
    bool Initialized() const { return initialized; }
    // Whether the backend can be reached, and has proved it in that moment's frame or later.
    bool HasAnsweredSince(EngineMoment moment) const { return connected && lastCheckTime >= moment; }

    bool keepDisconnected = false;  // for developers: offline, and no checks
    int checkInterval = 30;

    Event<> ConnectionLostEvent;
    Event<> ConnectionGotEvent;

    void OnUpdate() override;

private:
    Routine CheckUntilAwake();
    Routine TakeLateAnswer(Http::Request request);
    void EndCheck(bool success);

    std::string url;
    bool connected = false;
    bool initialized = false;
    EngineMoment lastCheckTime;
    EngineMoment awakeAt;  // before that a failure is not worth a warning
    RoutineRef checking;   // a periodic check, or those until the device is awake
};

}  // namespace Orvalib
