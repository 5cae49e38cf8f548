/*
 * Gives the driver two commands, one that opens a dialog with sample data and one that prints the
 * open dialogs. The static table at the end registers them.
 */
#include "game/worlds/GameStageController.h"
#include "tests/driver/Driver.h"
#include "ui/dialogs/Dialog.h"

using App::AppManager;

namespace {

void ShowSample(Driver& driver, const Arguments& arguments) {
    const auto& samples = UI::DialogSample::All();
    const auto* open = samples.Find(arguments.Get<std::string>(0, ""));
    if (!open) {
        std::vector<std::string> names;
        for (const auto [name, each] : samples) names.push_back(name);
        std::ranges::sort(names);
        throw DataError(fmt::format("there are {}", fmt::join(names, ", ")));
    }
    // A sample is shown over a world, so one is started if none is active. Open dialogs are hidden
    // first, so that the picture holds the sample alone, and 0.6 seconds let it appear.
    if (!Game::GameStageController::IsWorldActive()) driver.Run("start");
    AppManager::dialogManager->HideAll();
    (*open)();
    driver.program.Advance(arguments.Get(1, 0.6));
}

const DriverCommands commands{
    {"dialog NAME [SECONDS]", "shows a dialog alone, with sample data; without a name it tells all", ShowSample},
    {"dialogs", "prints the open dialogs, from the bottom",
     [](Driver& driver, const Arguments&) {
         driver.Print("{}", fmt::join(AppManager::dialogManager->GetCurrentDialogs(), " "));
     }},
};

}  // namespace
