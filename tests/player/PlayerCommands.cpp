#include "app/AppManager.h"
#include "game/data/stages/GameStageConfig.h"
#include "levels/GameLevelControllers.h"
#include "tests/player/Player.h"
#include "tests/player/skills/LevelSkills.h"

namespace {

void WinLevel(Driver& driver, const Arguments& arguments) {
    Player player(driver, arguments.Get(0, 1));
    player.tellsDeeds = arguments.Get<std::string>(1, "") == "aloud";
    player.Memory<LevelWish>().mostTries = 1;
    const RealMoment began = clocks.real;
    player.PlayUntil("the level is won", [] { return Game::GameStageController::current->IsComplete(); });
    driver.Print("{} won in {:.0f} s", Game::GameStageController::current->StageConfig()->id, clocks.real - began);
}

const DriverCommands commands{
    {"play [SEED [aloud]]", "lets the test player win the running level by touches", WinLevel}};

}  // namespace
