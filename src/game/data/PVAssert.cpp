/*
 * Keeps the messages of failed checks, and the level that decides what else a failure does, in one
 * record reached through the current Frame.
 */
#include "game/data/PVAssert.h"

#include "engine/core/Frame.h"
#include "engine/core/Log.h"

namespace Game {
namespace {

struct FailedChecks {
    std::vector<std::string> logs;
    PVAssert::ExceptionLevel exceptionLevel = PVAssert::ExceptionLevel::logs;

    static FailedChecks& Current() { return Frame::Current().Room<FailedChecks>(); }
};

}  // namespace

void PVAssert::SetExceptionLevel(ExceptionLevel level) { FailedChecks::Current().exceptionLevel = level; }

void PVAssert::IsTrue(bool condition, std::string message) {
    if (condition) return;
    FailedChecks& failed = FailedChecks::Current();
    // Stored before the throw below, so TakeLogs still returns the message when the check ends in
    // an exception.
    failed.logs.push_back(message);
    if (failed.exceptionLevel == ExceptionLevel::warning) LogError("{}", message);
    if (failed.exceptionLevel == ExceptionLevel::exception) throw std::runtime_error(message);
}

// Leaves an empty list behind, so a message is handed out once. The exception level stays as it
// was.
std::vector<std::string> PVAssert::TakeLogs() { return std::exchange(FailedChecks::Current().logs, {}); }

}  // namespace Game
