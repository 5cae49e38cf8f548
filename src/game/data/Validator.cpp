/*
 * Runs the self-checks of the configs or of the current stage and logs what failed as one error.
 * Checks report through PVAssert::IsTrue, which collects messages in a list kept with the current
 * Frame. Run picks the checks whose mode fits and then empties that list into the log.
 */
#include "game/data/Validator.h"

#include <fmt/format.h>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/FeaturesManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "framework/GameConfig.h"
#include "game/data/EntityFactory.h"
#include "game/data/stages/LevelFactory.h"
#include "game/worlds/GameStageController.h"

namespace Game {
namespace {

struct FailedChecks {
    std::vector<std::string> logs;
};

// The editor is asked about first, so a level open there counts as LevelEditor in a dev build too.
ValidationMode CurrentMode() {
    if (GameStageController::CurrentLevelType() == GameLevelType::Editor) return ValidationMode::LevelEditor;
    return Orvalib::GameConfig::buildConfig.DevBuild() ? ValidationMode::Dev : ValidationMode::Prod;
}

}  // namespace

void PVAssert::IsTrue(bool condition, std::string message) {
    if (!condition) Frame::Current().Room<FailedChecks>().logs.push_back(std::move(message));
}

// Hands over the messages and leaves an empty list, so the next run does not log them again.
std::vector<std::string> PVAssert::TakeLogs() { return std::exchange(Frame::Current().Room<FailedChecks>().logs, {}); }

void Validator::ValidateConfigs() {
    using namespace App;
    Run({{ValidationMode::Play, [] { ResourcesProvider::EntityFactory->Validate(); }},
         {ValidationMode::Play, [] { AppManager::purchaseManager->Validate(); }},
         {ValidationMode::Play, [] { ResourcesProvider::LevelFactory->Validate(); }},
         {ValidationMode::Dev, [] { AppManager::features->Validate(); }}},
        CurrentMode());
}

void Validator::ValidateStage() {
    Run({{ValidationMode::Any, [] { GameStageController::current->Validate(); }}}, CurrentMode());
}

void Validator::Run(const std::vector<Check>& checks, ValidationMode current) {
    // Modes are bit sets: a check runs when its mode shares at least one bit with the current one.
    for (const Check& check : checks)
        if (static_cast<int>(check.mode) & static_cast<int>(current)) Guard(check.validate);
    const std::vector<std::string> logs = PVAssert::TakeLogs();
    if (!logs.empty()) LogError("Validation errors: {}\n{}", logs.size(), fmt::join(logs, "\n"));
}

}  // namespace Game
