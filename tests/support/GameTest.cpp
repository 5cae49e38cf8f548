#include "tests/support/GameTest.h"

GameTest::GameTest() {
    options.data = data.path;
    options.offline = true;
}

void GameTest::Start() {
    Quit();
    driver.emplace(options, [this](const std::string& line) { printed.push_back(line); });
}

Lines GameTest::Play(std::string_view script) {
    if (!driver) Start();
    driver->Run(script);
    return std::exchange(printed, {});
}
