#pragma once

#include "framework/logs/BaseLogHandler.h"

namespace Orvalib {

// Reports every error of the log, with the lines that led to it.
class BugTracker : public BaseLogHandler {
public:
    struct ErrorInfo {
        std::string message;
        std::string stackTrace;  // where it was logged: a file and an offset on each line, for addr2line
        std::string level;
        std::vector<std::string> lastLogs;  // the oldest first

        FIELDS(ErrorInfo, message, stackTrace, level, lastLogs)
    };

    BugTracker() : BaseLogHandler(RequestKind::error, "errors") {}

    int logsLimit = 10;

    FIELDS(BugTracker, Inherited<BaseLogHandler>(*this), logsLimit)

    void Prepare() override;
    Routine Init() override;

private:
    void OnMessage(LogType type, std::string_view text);

    std::vector<std::string> logs;
};

// Reports the frame rate and the memory in use, once in each interval.
class FpsTracker : public BaseLogHandler {
public:
    struct State {
        float fps = 0;
        float currentRam = 0;  // bytes
        float maxRam = 0;

        FIELDS(State, fps, currentRam, maxRam)
    };

    FpsTracker() : BaseLogHandler(RequestKind::fps, "") {}

    Routine Init() override;

private:
    Routine Sample();
};

}  // namespace Orvalib
