/*
 * Gives the player time chests and starts their clocks through the chest manager, once the stage
 * has started.
 */
#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "tests/driver/Driver.h"

namespace {

App::TimeChestManager& Chests(Driver& driver) {
    driver.Run("start");
    return *App::AppManager::timeChests;
}

void AddChest(Driver& driver, const Arguments& arguments) {
    App::TimeChestManager& chests = Chests(driver);
    // Only the level comes from the command; the tier is the player's current one.
    chests.AddDeposit(chests.CreateDeposit(chests.CurrentTier(), arguments.Get<int>(0), false));
}

void StartChest(Driver& driver, const Arguments& arguments) {
    const App::SharedDeposit deposit = Chests(driver).TryGetDeposit(arguments.Get<int>(0));
    // An empty place yields no deposit, and the command stops before it tries to unlock one.
    if (!deposit) throw DataError("that place is empty");
    Chests(driver).UnlockDeposit(deposit, false);
    driver.Run("frames 1");
}

const DriverCommands commands{
    {"chest LEVEL", "gives the player a time chest", AddChest},
    {"chest-start PLACE", "starts the clock of a time chest, counted from 0", StartChest},
};

}  // namespace
