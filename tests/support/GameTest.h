#pragma once

#include <optional>

#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"

// The real game for a new player, offline, played by the driver.
struct GameTest : testing::Test {
    GameTest();

    // Ends the game if it runs, and starts it with `options`.
    void Start();
    void Quit() { driver.reset(); }
    // Ends it as a power cut between two frames would: only what is on the disk by now stays.
    void Kill();

    // What the script printed. It starts the game if none runs; a script that begins with "start" is in the garden.
    Lines Play(std::string_view script);

    LogCapture log;
    TempFolder data;
    App::LaunchOptions options;
    bool givesConsent = true;  // else the first start waits for it, until a script says "start"
    Lines printed;
    std::optional<Driver> driver;
};
