/*
 * Plays a stroke of the ground brush in the level editor through real input, and times its steps,
 * the snapshot and undo. The world is imported first, then the camera and the brush are set
 * through the editor's own panels. The press and the release lie outside the measured time.
 */
#include "bench/Bench.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/input/Input.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/touch/InputTools.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/LargeGarden.h"
#include "tests/fixtures/TempFolder.h"

using namespace Game;

// On 100 by 100 cells with 4,000 entities.
BENCHMARK(LevelEditor) {
    const TempFolder data;
    Driver driver({.data = data.path, .editor = true}, [](const std::string&) {});
    driver.Run("start; wait 1");
    auto& editor = Editor::LevelEditorController::Current();
    GameWorldConfig world = LargeGarden();
    // Adds 5,000 cells in rows 50 to 99: number 5000 is cell (0, 50) and number 9999 is cell (99,
    // 99).
    for (int i = 5000; i < 10'000; ++i)
        world.initialState.terrain.models.push_back({.position = {i % 100, i / 100, 0}});
    editor.ImportWorld(std::move(world));
    driver.Run(R"(look 50 25 12; gui-click "Dry ground"; gui-click "brush width" 0.95; gui-click "brush height" 0.95)");

    Input& input = Input::Current();
    const auto frame = [&] { driver.program.frame.Step(1.0 / 60); };
    // The stroke runs along row 25 from column 42 to 58, so its middle is the cell (50, 25) that
    // the camera looks at.
    const auto pointOf = [](int step) {
        return InputTools::WorldToScreen(IsometricWorld::current->GridToGlobal(Vector3(42 + step, 25, 0)));
    };
    const auto dryCells = [] {
        int count = 0;
        for (const auto [cell, ground] : GameManager::current->terrainLayer->GetAllCells()) count += !ground.IsHealed();
        return count;
    };

    // One stroke over fresh ground: painting the same cells again would cost nothing.
    constexpr int steps = 16;
    const int dryBefore = dryCells();
    input.Press(0, pointOf(0));
    frame();
    const Stopwatch watch;
    for (int step = 1; step <= steps; ++step) {
        input.Move(0, pointOf(step));
        frame();
    }
    const double stroke = watch.Seconds();
    input.Release(0, pointOf(steps));
    frame();
    // Each of the 16 steps should reach a new column of 8 cells, 128 in all. With fewer, the brush
    // has missed the ground and the time would mean nothing.
    if (const int painted = dryCells() - dryBefore; painted < steps * 8)
        throw std::runtime_error(fmt::format("The stroke has painted only {} cells", painted));
    Limit("a frame with a step of an 8 by 8 brush", stroke / steps, 1.1e-3);

    Limit("the snapshot after a stroke", [&] { editor.OnChange(); }, 3e-3);
    Limit(
        "undo", [&] { editor.Undo(); }, 160e-3,
        [&] {
            // Undo uses up a snapshot, so each round needs a new one before it.
            editor.OnChange();
            driver.Run("frames 1");
        });
}
