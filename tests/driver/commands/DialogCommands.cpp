/*
 * Opens dialogs with sample data, either one to look at or many in a row to search for flaws. An
 * inspection gives each sample a new player, then opens it once per language and turns it through
 * all the shapes of screen. Flaws are gathered by their text, so one that shows on many screens is
 * printed once per sample. The language and the taking of pictures are put back at the end.
 */
#include "app/Restart.h"
#include "app/SettingsManager.h"
#include "engine/render/Screen.h"
#include "framework/utils/EnumTools.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/InterfaceFlaws.h"
#include "ui/dialogs/Dialog.h"

using App::AppManager;

namespace {

void ShowSample(Driver& driver, const Arguments& arguments) {
    const auto& samples = UI::DialogSample::All();
    const auto* open = samples.Find(arguments.Get<std::string>(0, ""));
    // A missing name ends up here as well as a wrong one, and the error is the list of all
    // samples.
    if (!open) {
        std::vector<std::string> names;
        for (const auto [name, each] : samples) names.push_back(name);
        std::ranges::sort(names);
        throw DataError(fmt::format("there are {}", fmt::join(names, ", ")));
    }
    if (!Game::GameStageController::IsWorldActive()) driver.Run("start");
    // Closes whatever is open, so that the sample stands alone.
    AppManager::dialogManager->HideAll();
    (*open)();
    driver.program.Advance(arguments.Get(1, 0.6));
}

// hiddenEdges holds margins and not an area: min those at the low corner, max those at the high
// one. The 20:9 screen loses 48 pixels at both ends, which leaves 1904 of its 2000.
struct Shape {
    const char* name;
    Vector2Int pixels;
    Rect hiddenEdges;
};
const Shape shapes[] = {{"16:9", {1600, 900}, {{48, 0}, {48, 0}}},
                        {"20:9", {2000, 900}, {{48, 0}, {48, 0}}},
                        {"4:3", {1200, 900}, {}},
                        {"upright", {900, 1600}, {{0, 32}, {0, 64}}},
                        {"3:4", {1200, 1600}, {}}};

// Few and long frames, since there are thousands of screens to look at.
void Settle(Driver& driver, int frames, double seconds) {
    for (; frames > 0; --frames) driver.program.frame.Step(seconds);
}

// Gives each flaw once, with the first screen on which it showed. The dialog opens on the first screen and is turned.
void InspectSample(Driver& driver, const UI::DialogSample::Open& open, OrderedMap<std::string, std::string>& flaws) {
    UI::DialogManager& dialogs = *AppManager::dialogManager;
    Screen::Current().Resize(shapes[0].pixels, shapes[0].hiddenEdges);
    // A Ref and not a plain pointer, because the dialog may be gone by the time it is tested
    // below.
    const Ref<UI::BaseDialog> dialog = &open();
    const std::string language(Orvalib::EnumTools::NameOf(AppManager::settingsManager->GetCurrentLocale()));
    // Three frames of 0.3 seconds, so 0.9 in all, for the dialog to open.
    Settle(driver, 3, 0.3);
    for (const Shape& shape : shapes) {
        Screen::Current().Resize(shape.pixels, shape.hiddenEdges);
        // Two frames in which no time passes: the layout can follow the new size while animations
        // stay where they are.
        Settle(driver, 2, 0);
        if (!dialog || !dialog->IsActiveInTree()) flaws["it has closed by itself within a second"] = language;
        else
            for (const std::string& flaw : FindFlaws(*dialog))
                if (!flaws.Contains(flaw)) flaws[flaw] = language + " " + shape.name;
    }
    // Closing a dialog may bring up another, so this goes on until none is left. After 50 rounds
    // of 0.3 seconds, 15 seconds of game time, it gives up.
    for (int frame = 0; dialogs.HasDialog(); ++frame) {
        if (frame == 50) throw DataError("a dialog does not close: " + dialogs.GetCurrentDialogs().back());
        dialogs.HideAll();
        if (dialogs.HasDialog()) Settle(driver, 1, 0.3);
    }
}

void BeginAsNewPlayer(Driver& driver) {
    // Only asks for the restart; the step below gives the program its turn to carry it out, before
    // "start" opens the stage again.
    App::Restart::Current() = {.wanted = true, .asNewPlayer = true};
    driver.program.Step(0);
    driver.Run("start");
    Settle(driver, 3, 0.3);  // until the events have begun, too
    AppManager::dialogManager->HideAll();
    AppManager::dialogManager->takesPictures = false;
}

void Inspect(Driver& driver, const Arguments& arguments) {
    // Stands before everything else, since each sample begins by replacing the player.
    if (driver.keepsPlayer) throw DataError("it would delete the player in --data, so leave that out");
    if (!Game::GameStageController::IsWorldActive()) driver.Run("start");
    const Orvalib::Locale chosen = AppManager::settingsManager->GetCurrentLocale();
    for (const auto [name, open] : UI::DialogSample::All()) {
        // Without a word the prefix is empty, and every name begins with that.
        if (!name.starts_with(arguments.Get<std::string>(0, ""))) continue;
        BeginAsNewPlayer(driver);  // the sample before may have won levels or taken letters away
        OrderedMap<std::string, std::string> flaws;
        // Subscribed after the new player has begun, so errors logged during the restart do not
        // count against the sample. It ends with this turn of the loop.
        const Subscription errors = LogEvent().Subscribe([&](LogType type, std::string_view text) {
            if (type >= LogType::Error) flaws[text] = "logged";
        });
        for (const Orvalib::Locale language : Orvalib::EnumTools::GetValues<Orvalib::Locale>()) {
            if (language == Orvalib::Locale::none) continue;
            AppManager::settingsManager->UpdateLocalization(language);
            Guard([&] { InspectSample(driver, open, flaws); });
        }
        for (const auto [flaw, screen] : flaws) driver.Print("{} ({}) {}", name, screen, flaw);
    }
    AppManager::settingsManager->UpdateLocalization(chosen);
    AppManager::dialogManager->takesPictures = true;
}

const DriverCommands commands{
    {"inspect [NAME]",
     "opens all dialogs whose names begin so, in each language and shape of screen, and prints their flaws; each has a "
     "new player, and the one there was is gone, so it refuses --data",
     Inspect},
    {"dialog NAME [SECONDS]", "shows a dialog alone, with sample data; without a name it tells all", ShowSample},
    {"dialogs", "prints the open dialogs, from the bottom",
     [](Driver& driver, const Arguments&) {
         driver.Print("{}", fmt::join(AppManager::dialogManager->GetCurrentDialogs(), " "));
     }},
};

}  // namespace
