#include "game/data/Validator.h"

#include <fmt/format.h>

#include "engine/core/Frame.h"
#include "engine/core/Log.h"

namespace Game {
namespace {

struct FailedChecks {
    std::vector<std::string> logs;
};

}  // namespace

void PVAssert::IsTrue(bool condition, std::string message) {
    if (!condition) Frame::Current().Room<FailedChecks>().logs.push_back(std::move(message));
}

std::vector<std::string> PVAssert::TakeLogs() { return std::exchange(Frame::Current().Room<FailedChecks>().logs, {}); }

void Validator::Run(const std::vector<Check>& checks, ValidationMode current) {
    for (const Check& check : checks)
        if (static_cast<int>(check.mode) & static_cast<int>(current)) Guard(check.validate);
    const std::vector<std::string> logs = PVAssert::TakeLogs();
    if (!logs.empty()) LogError("Validation errors: {}\n{}", logs.size(), fmt::join(logs, "\n"));
}

}  // namespace Game
