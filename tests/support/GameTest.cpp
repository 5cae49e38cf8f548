/*
 * Runs the driver on a data folder that outlives it, so a test can end the game and start it again
 * with what was saved.
 */
#include "tests/support/GameTest.h"

GameTest::GameTest() {
    options.data = data.path;
    options.offline = true;
}

void GameTest::Start() {
    Quit();
    driver.emplace(options, [this](const std::string& line) { printed.push_back(line); });
    driver->program.givesConsent = givesConsent;
}

void GameTest::Kill() {
    namespace fs = std::filesystem;
    // The copy is taken while the game still runs, so that whatever it saves on quitting is thrown
    // away with the old folder.
    const TempFolder disk;
    fs::copy(options.data, disk.path, fs::copy_options::recursive);
    Quit();
    fs::remove_all(options.data);
    fs::copy(disk.path, options.data, fs::copy_options::recursive);
}

Lines GameTest::Play(std::string_view script) {
    if (!driver) Start();
    driver->Run(script);
    return std::exchange(printed, {});
}
