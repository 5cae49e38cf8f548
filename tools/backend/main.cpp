#include <fmt/core.h>

#include <chrono>
#include <csignal>
#include <iostream>
#include <limits>

#include "app/LocalBackend.h"
#include "engine/data/IsoDateTime.h"
#include "tools/backend/Postings.h"
#include "tools/backend/Server.h"

int main(int count, char** words) try {
    std::vector<std::string> arguments(words + 1, words + count);
    if ((arguments.size() == 4 || arguments.size() == 5) && arguments[1] == "post") {
        arguments.resize(5, "{}");
        if (!Backend::Store::IsIn(arguments[0])) throw DataError("no backend has ever run in " + arguments[0]);
        Backend::Post(Backend::Store(arguments[0]), arguments[2], arguments[3], arguments[4]);
        if (Backend::Store::TryOccupy(arguments[0]))
            fmt::print(stderr, "No backend runs in {} now. This reaches the players once one does.\n", arguments[0]);
        return 0;
    }
    const bool endsWithInput = std::erase(arguments, "--end-with-input");
    if (arguments.empty() || arguments.size() > 2 || arguments[0].starts_with('-') || arguments.back() == "post") {
        fmt::print(stderr,
                   "backend FOLDER [PORT] [--end-with-input]\nbackend FOLDER post KIND PLAYER|all [JSON]\nsee "
                   "tools/backend/README.md\n");
        return 2;
    }
    std::uint16_t port = 0;
    if (arguments.size() > 1) ReadText(port, arguments[1]);
    const char* key = std::getenv(App::LocalBackend::keyVariable);
    const char* levelsToken = std::getenv(App::LocalBackend::levelsTokenVariable);
    for (const int signal : {SIGPIPE, SIGXFSZ}) std::signal(signal, SIG_IGN);

    constexpr int tries = 20;  // one that was told to end may still answer its last request
    if (!Backend::Store::TryOccupy(arguments[0], tries))
        throw std::runtime_error("another backend runs in " + arguments[0]);
    Backend::Server server(arguments[0], port, key ? key : "", levelsToken ? levelsToken : "", endsWithInput);
    std::cout << server.Url() << std::endl;
    // A machine whose clock is wrong is best noticed before the players come.
    if (!endsWithInput) {
        const auto now = std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now());
        const IsoDateTime date = IsoDateTime::FromUnixMilliseconds(now.time_since_epoch().count());
        std::cout << "Its date is " << date.Format("yyyy-MM-dd HH:mm") << " UTC" << std::endl;
    }
    if (endsWithInput) {
        std::thread([&server] {
            std::cin.ignore(std::numeric_limits<std::streamsize>::max());
            server.Exit();
        }).detach();
    }
    server.Serve();
    server.Exit();
} catch (const std::exception& failure) {
    fmt::print(stderr, "{}\n", failure.what());
    return 1;
}
