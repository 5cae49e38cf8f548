#include "bench/Bench.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/input/TouchInput.h"
#include "game/camera/InputTools.h"
#include "game/core/IsometricWorld.h"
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
    for (int i = 5000; i < 10'000; ++i)
        world.initialState.terrain.models.push_back({.position = {i % 100, i / 100, 0}});
    editor.ImportWorld(std::move(world));
    driver.Run(R"(look 50 25 12; gui-click "Dry ground"; gui-click "brush width" 0.95; gui-click "brush height" 0.95)");

    TouchInput& touch = TouchInput::Current();
    const auto pointOf = [](int step) {
        return InputTools::WorldToScreen(IsometricWorld::current->GridToGlobal(Vector3(10 + step % 80, 25, 0)));
    };
    int step = 0;
    touch.FingerDownEvent.Raise(pointOf(step));
    Limit("a step of an 8 by 8 brush", [&] { touch.DragUpdateEvent.Raise({}, pointOf(++step), {}); }, 0.002);
    touch.FingerUpEvent.Raise();

    Limit("the snapshot after a stroke", [&] { editor.OnChange(); }, 0.03);
    Limit(
        "undo", [&] { editor.Undo(); }, 0.3,
        [&] {
            editor.OnChange();
            driver.Run("frames 1");
        });
}
