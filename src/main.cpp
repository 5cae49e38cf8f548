#include <fmt/core.h>

#include "app/Program.h"

int main(int count, char** words) try {
    const auto options = App::LaunchOptions::Parse(std::vector<std::string>(words + 1, words + count));
    if (options.help || !options.rest.empty()) {
        fmt::print("./play [OPTION...]\n{}", App::LaunchOptions::Usage());
        return options.help ? 0 : 2;
    }
    App::Program(options).Run();
    return 0;
} catch (const std::exception& failure) {
    fmt::print(stderr, "{}\n", failure.what());
    return 1;
}
