#pragma once

#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"

namespace Orvalib {

// Finds out whether the game is online by fetching the backend's own page: at the start, and then every half minute.
class ConnectionChecker : public BaseComponent {
public:
    // Without an address there is no backend, and the game stays offline.
    void Init(std::string connectionCheckerUrl);

    // Checks with a short timeout. DoStart also starts the periodic checks; a forced check replaces a periodic one that
    // is running.
    Routine DoStart() { return CheckConnection(2, 5); }
    Routine ForceCheckConnection();
    void RunCheckConnection() { StartRoutine(DoStart()); }
    // Goes offline until the next check. For when the check's page answers but the backend behind it does not.
    void ReportLost() { EndCheck(false); }

    bool Connected() const { return connected; }
    bool Initialized() const { return initialized; }  // a check has ended

    bool keepDisconnected = false;  // for developers: offline, and no checks
    int checkInterval = 30;

    Event<> ConnectionLostEvent;
    Event<> ConnectionGotEvent;

    void OnUpdate() override;

private:
    Routine CheckConnection(double timeWaitResponse, double maxWaitTime);
    void EndCheck(bool success);

    std::string url;
    bool connected = false;
    bool initialized = false;
    int runningChecks = 0;
    EngineMoment lastCheckTime;
    RoutineRef periodicCheck;
};

}  // namespace Orvalib
