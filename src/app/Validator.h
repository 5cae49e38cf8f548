#pragma once

#include <functional>
#include <string>
#include <vector>

// The game checks its tables and worlds as it starts, and reports all that is wrong in one entry of the log. Nothing
// stops it.
namespace Game {

// In which builds and stages something is checked.
enum class ValidationMode { None = 0, Dev = 1, Prod = 2, Play = 3, LevelEditor = 4, Any = -1 };

namespace Validator {

// When the first stage stands: the catalogue, the levels and the tables of the modules.
void ValidateConfigs();
// Before a stage is built on downloaded content: the currencies, types and rows that no garden can do without.
void ValidateEssentials();
// Whenever a world has become active.
void ValidateStage();

struct Check {
    ValidationMode mode;
    std::function<void()> validate;
};
// Runs those that are meant for the current mode, and reports.
void Run(const std::vector<Check>& checks, ValidationMode current);

}  // namespace Validator
}  // namespace Game
