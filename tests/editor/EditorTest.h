#pragma once

#include "editor/stage/LevelEditorController.h"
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
    void Load(const std::string& name) { Play(fmt::format("gui-click \"{}\"; gui-click Load; frames 6", name)); }
    void NewFile(const std::string& name) {
        Play(fmt::format("gui-click \"+ New\"; gui-type Answer \"{}\"; frames 6; look 0 0 6", name));
    }

    static Editor::LevelEditorController& Stage() { return Editor::LevelEditorController::Current(); }
    static Game::TerrainLayer& Terrain() { return *Stage().gameManager->terrainLayer; }
    static Game::GameContentLayer& Layer() { return *Stage().gameManager->contentLayer; }

    std::string Git(std::vector<std::string> arguments) const {
        arguments.insert(arguments.begin(), {"git", "-c", "user.name=Other", "-c", "user.email=other@localhost"});
        return Process{arguments, levels}.Run().output;
    }

    const BackendFolder backend{data.path / "backend"};
    const std::filesystem::path levels = backend.path / "levels";
};
