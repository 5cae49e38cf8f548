#include <fmt/core.h>

#include <iostream>

#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"

static void PrintLine(const std::string& line) { std::cout << line << std::endl; }

int main(int count, char** words) try {
    auto options = App::LaunchOptions::Parse(std::vector<std::string>(words + 1, words + count));
    if (options.help) {
        fmt::print(
            "driver [OPTION...] [SCRIPT...]   without a script, it is read from the standard input\n"
            "There are no lessons, unless --config '{{\"tutorial\": true}}' asks for them.\n{}{}",
            App::LaunchOptions::Usage(), DriverCommands::Usage());
        return 0;
    }
    std::optional<TempFolder> newPlayer;
    if (options.data.empty()) options.data = newPlayer.emplace().path;
    if (options.backend.empty() && !options.editor) options.offline = true;

    Driver driver(options, PrintLine);
    driver.keepsPlayer = !newPlayer;
    for (const std::string& script : options.rest) driver.Run(script);
    if (options.rest.empty() && options.picture.empty())
        for (std::string line; std::getline(std::cin, line);) driver.Run(line);
    driver.program.Run();  // for the picture that the options may ask for
    return 0;
} catch (const std::exception& failure) {
    fmt::print(stderr, "{}\n", failure.what());
    return 1;
}
