#pragma once

#include "editor/stage/LevelEditorController.h"
#include "engine/device/Files.h"
#include "engine/device/Process.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "tests/fixtures/BackendFolder.h"
#include "tests/support/GameTest.h"

// What `./play --editor` starts: the editor with the local backend and its repository.
struct EditorTest : GameTest {
    EditorTest() {
        options.editor = true;
        options.offline = false;
        Open();
    }

    void Open() {
        Start();
        Play("start");
        for (int frames = 0; frames < 10; ++frames) driver->program.Step(0.1);  // until the loading screen has faded
    }
    void Load(const std::string& name) { Play(fmt::format("gui-click \"{}\"; gui-click Load; frames 12", name)); }
    void NewFile(const std::string& name) {
        Play(fmt::format("gui-click \"+ New\"; gui-type Answer \"{}\"; frames 6; look 0 0 6", name));
    }

    static void AddCell(int x) {
        Terrain().UpdateCell({.position = {x, 40, 0}});
        Stage().OnChange();
    }
    static std::string Question();           // of the open alert
    std::string Answer(const char* button);  // gives the question that it answers

    static Editor::LevelEditorController& Stage() { return Editor::LevelEditorController::Current(); }
    static Game::TerrainLayer& Terrain() { return *Stage().gameManager->terrainLayer; }
    static Game::GameContentLayer& Layer() { return *Stage().gameManager->contentLayer; }

    // What git prints in a colleague's clone of the repository, which is up to date before and has pushed afterwards.
    std::string Git(const std::vector<std::string>& arguments) const {
        if (!exists(colleague)) Process{{"git", "clone", "-q", levels, colleague}}.Run();
        const auto run = [this](std::vector<std::string> words) {
            words.insert(words.begin(), {"git", "-c", "user.name=Other", "-c", "user.email=other@localhost"});
            return Process{.arguments = std::move(words), .folder = colleague, .quiet = true}.Run().output;
        };
        run({"pull", "-q", "--ff-only"});
        const std::string output = run(arguments);
        run({"push", "-q"});
        return output;
    }
    std::string Pushed(const std::string& file) const { return Git({"show", "HEAD:" + file}); }
    void CommitAsSomebodyElse(const std::string& file, std::string_view text) const {
        Git({"pull", "-q"});
        WriteFile(colleague / file, text);
        Git({"add", "-A"});
        Git({"commit", "-q", "--no-gpg-sign", "-m", "other"});
    }

    const BackendFolder backend{data.path / "backend"};
    const std::filesystem::path levels = backend.path / "levels", colleague = data.path / "colleague";
};
