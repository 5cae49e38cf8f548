/*
 * Gives the driver commands for the flags and triggers of the scenarios. Two of them act on the
 * running world and fail without one, while static-flag starts the game itself.
 */
#include "app/AppManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

namespace {

void HoldFlag(Driver& driver, const Arguments& arguments) {
    // The driver's address stands for the holder of the flag, so a later command can let go of
    // what an earlier one set.
    Game::GameScenarioController& scenarios = *World().gameScenarioController;
    if (arguments.Get<std::string>(1, "") == "off") scenarios.RemoveFlag(&driver, arguments.Get(0));
    else scenarios.SetFlag(&driver, arguments.Get(0));
}

const DriverCommands commands{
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
