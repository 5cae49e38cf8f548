#include "app/AppManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "scenarios/NarrativeDialoguesManager.h"
#include "scenarios/Steps.h"
#include "scenarios/TutorialManager.h"
#include "scenarios/scripts/TutorialSets.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

namespace {

void HoldFlag(Driver& driver, const Arguments& arguments) {
    Game::GameScenarioController& scenarios = *World().gameScenarioController;
    if (arguments.Get<std::string>(1, "") == "off") scenarios.RemoveFlag(&driver, arguments.Get(0));
    else scenarios.SetFlag(&driver, arguments.Get(0));
}

void PrintScripts(Driver& driver, const Arguments& arguments) {
    const std::string set = arguments.Get(0);
    const auto scripts = set == "none" ? App::BuildScriptsOutsideSets() : App::BuildTutorialSet(set);
    if (scripts.empty()) throw DataError(fmt::format("the sets are {}", fmt::join(App::TutorialSetNames(), ", ")));
    for (const App::GameScenarioConfig& script : scripts)
        if (arguments.Get(1, script.name) == script.name)
            for (const std::string& line : App::DescribeScript(script)) driver.Print("{}", line);
}

// It changes where the scripts begin, so a scenario that has been saved before is not touched.
void KeepOnlyLessons(Driver& driver, const Arguments& arguments) {
    using App::AppManager;
    driver.program.givesConsent = true;
    for (int frames = 0; frames < 600 && !AppManager::tutorials->IsInitialized(); ++frames) driver.program.Step(0.1);
    for (const auto& scripts :
         {AppManager::tutorials->GetTutorialsList(), AppManager::narrativeDialoguesManager->GetTutorialsList()})
        for (App::GameScenarioConfig* script : scripts) {
            if (std::ranges::count(arguments.words, script->name) > 0) continue;
            script->initialState.progress = static_cast<int>(script->actions.size());
            script->initialState.lastActionId = script->actions.back()->actionId;
        }
}

const DriverCommands commands{
    {"tutorial-only NAME...", "before the start: all other lessons and dialogues count as complete", KeepOnlyLessons},
    {"tutorial-set NAME", "before the start: teaches with this set instead of the table's",
     [](Driver&, const Arguments& arguments) { App::AppManager::tutorials->overriddenSet = arguments.Get(0); }},
    {"scripts SET [NAME]", "prints the scripts of a set of tutorials step by step; none: those of no set",
     PrintScripts},
    {"flag NAME [off]", "holds a flag of the world, such as CameraLock, or lets go of it", HoldFlag},
    {"static-flag NAME", "sets a scenario flag for good",
     [](Driver& driver, const Arguments& arguments) {
         driver.Run("start");
         App::AppManager::scenarios->SetFlag(arguments.Get(0));
     }},
    {"trigger NAME", "fires a trigger of the scenarios",
     [](Driver&, const Arguments& arguments) { World().gameScenarioController->Trigger(arguments.Get(0)); }},
};

}  // namespace
