/*
 * Gives the driver commands to look at the game's connection, to make its local backend misbehave
 * and to ask for the server's time. The waiting commands step the game until the wanted state
 * comes and fail if it does not come in time. ControlBackend works on the server's side through
 * its folder, so its effect on the game shows in later requests.
 */
#include <fmt/format.h>

#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "engine/device/Http.h"
#include "framework/server/BackendServer.h"
#include "game/player/ProfileManager.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/BackendFolder.h"

using namespace Orvalib;
using App::AppManager;

namespace {

template <class T>
T& Required(T* module) {
    if (!module) throw DataError("this scene has no application");
    return *module;
}

void Connection(Driver& driver, const Arguments& arguments) {
    const BackendServer& server = Required(AppManager::connection);
    if (const std::string wanted = arguments.Get<std::string>(0, ""); !wanted.empty()) {
        if (wanted != "online" && wanted != "offline") throw DataError("online or offline is expected");
        driver.WaitUntil("the game to be " + wanted, [&] {
            // A game that is still starting up does not count as offline, hence the first
            // condition. Online asks for the registration too, so that a script can go on to use
            // the player's id.
            return server.IsInitialized() &&
                   (wanted == "online" ? server.IsOnline() && server.IsRegistered() : !server.IsOnline());
        });
    }
    driver.Print(
        "{}, {}", server.IsOnline() ? "online" : "offline",
        server.IsRegistered() ? "registered as " + AppManager::profile->UserId().value_or("") : "not registered");
}

void ControlBackend(Driver& driver, const Arguments& arguments) {
    if (!driver.program.localBackend)
        throw DataError("the game has no backend of its own: start it with --backend local");
    App::LocalBackend& backend = *driver.program.localBackend;
    const BackendFolder folder{backend.folder};
    const std::string word = arguments.Get(0);
    if (word == "stop") return backend.Stop();
    if (word == "start") return backend.Start();
    if (word == "records") {
        for (const std::string& record : folder.Records(arguments.Get(1))) driver.Print("{}", record);
    } else if (word == "requests") {
        for (const Backend::Received& request : folder.Requests())
            driver.Print("{} {} {}", request.path, request.status, request.userId);
    } else {
        // The behaviour begins with its defaults and a word changes one of them, so well, which
        // changes none, restores normal answers. An empty path is passed on when none is given.
        Backend::Behaviour behaviour{.path = arguments.Get<std::string>(1, "")};
        if (word == "slow") behaviour.delay = 5;
        else if (word == "wrong") behaviour.status = 500;
        else if (word == "cut") behaviour.cutOff = true;
        else if (word != "well") throw DataError("the backend does not know " + word);
        folder.Behave(behaviour);
        // The patience is cut along with the slow answers, so that requests give up without a long
        // wait. It is not tied to the path: another of these words brings back the usual patience
        // for all requests.
        Http::SetPatience(word == "slow" ? 0.2 : Http::usualPatience);
    }
}

void ServerTime(Driver& driver, const Arguments&) {
    App::TimeSyncManager& clock = Required(AppManager::timeSyncManager);
    // The driver is named as the one who wants the clock, and it is not switched off again here.
    clock.SetEnabled(&driver, true);
    driver.WaitUntil("the server's time",
                     [&] { return clock.IsInitialized() && clock.Provider().Time().value > TimeTools::DAY; });
    driver.Print("{} ms, {}", clock.Provider().Time().value, clock.Provider().IsActive() ? "active" : "inactive");
}

const DriverCommands commands{
    {"connection [online|offline]", "prints the state of the connection, after waiting for this one", Connection},
    {"backend WORD [PATH|KIND]", "stop, start; slow, wrong, cut, well; requests, records (with --backend local)",
     ControlBackend},
    {"servertime", "asks for the server's time and prints it", ServerTime},
    {"error TEXT", "logs an error", [](Driver&, const Arguments& arguments) { LogError("{}", arguments.Get(0)); }},
    {"warning TEXT", "logs a warning", [](Driver&, const Arguments& arguments) { LogWarning("{}", arguments.Get(0)); }},
};

}  // namespace
