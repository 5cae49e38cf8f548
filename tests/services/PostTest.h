#pragma once

#include <cstdlib>

#include "app/AppManager.h"
#include "engine/ui/Label.h"
#include "game/player/ProfileManager.h"
#include "tests/support/BackendTest.h"
#include "ui/dialogs/DialogManager.h"

// A player whom the local backend writes to.
struct PostTest : BackendTest {
    // Runs a line of the backend's README against the backend of this folder, and says whether it was accepted.
    static bool Run(const std::filesystem::path& folder, std::string_view command) {
        const std::string program = Quoted(BuildFolder() / "backend") + " " + Quoted(folder);
        return std::system((program + std::string(command) + " 2>/dev/null").c_str()) == 0;
    }
    bool Post(std::string_view kindAndPlayer, std::string_view json = "{}") {
        return Run(backend.path, fmt::format(" post {} '{}'", kindAndPlayer, json));
    }

    static std::string PlayerId() { return *App::AppManager::profile->UserId(); }

    // Starts the game anew, lets the loading go as far as it can without the player, and gives the open dialogs.
    std::string Load() {
        Start();
        const auto isLoaded = [] { return !App::AppManager::instance->IsLoading(); };
        for (int frames = 0; frames < 200 && !isLoaded() && Dialogs().empty(); ++frames) driver->program.Step(0.1);
        return Settle();
    }
    std::string Settle() {
        for (int frames = 0; frames < 15; ++frames) driver->program.Step(0.1);
        return Dialogs();
    }
    static std::string Dialogs() {
        return fmt::to_string(fmt::join(App::AppManager::dialogManager->GetCurrentDialogs(), " "));
    }
    // All that the top dialog says.
    static std::string Texts() {
        std::string texts;
        for (const Label* label : Ref(App::AppManager::dialogManager->Top())->Object().GetInTree<Label>())
            texts += label->Text() + '|';
        return texts;
    }
};
