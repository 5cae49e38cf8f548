/*
 * Driver commands that move the stage's camera, and that tap, drag and lead a finger by cell
 * instead of by pixel. A cell's coordinates become a world point, the camera is moved if that
 * point lies near an edge, and only then is the point turned into a pixel for the lower commands
 * such as tap, drag and move. That order matters, because a pixel worked out before the camera
 * moved would point elsewhere. A finger put down by Carry stays down between commands until Drop
 * releases it.
 */
#include "devtools/debuggers/Debuggers.h"
#include "engine/input/Input.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Screen.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFilter.h"
#include "game/stage/GameStageController.h"
#include "game/touch/InputTools.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

// Runs "start" before it reads the current stage, whose pointer is used without a check.
CameraController& StageCamera(Driver& driver) {
    driver.Run("start");
    return *GameStageController::current->cameraController;
}

// Fractions work as well as whole coordinates, and TapThing relies on that for things that stand
// between the middles of cells.
Vector3 MiddleOf(Vector2 cell) { return IsometricWorld::current->GridToGlobal(Vector3(cell, 0)); }

// Takes two words, at place and the one after it, so the second cell of a drag begins at word 2.
Vector3 CellArgument(const Arguments& arguments, std::size_t place) {
    return MiddleOf({arguments.Get<float>(place), arguments.Get<float>(place + 1)});
}

// Moves the camera only if it must, and clear of the edges, where the interface is and a drag scrolls.
void BringIntoView(Driver& driver, CameraController& camera, Vector3 first, Vector3 second) {
    // The clear part is the middle 70% of the view: of 20 by 10 world units it is 14 by 7.
    const Rect view = camera.GetWorldSpaceBounds(), clear = Rect::Around(view.Center(), view.Size() * 0.7f);
    if (clear.Contains(first) && clear.Contains(second)) return;
    // Tells how many times too small the clear part is on each axis. Points 21 units apart in x,
    // with 14 clear, need 1.5 times the zoom. The 1 in the maximum below keeps the camera from
    // coming closer, and a single point given twice needs 0, so the zoom stays.
    const Vector2 needed = glm::abs(Vector2(first - second)) / clear.Size();
    camera.SetZoom(camera.Zoom() * std::max({1.f, needed.x, needed.y}));
    camera.SetPosition((first + second) / 2.f);
    driver.Run("frames 1");
}

void Look(Driver& driver, const Arguments& arguments) {
    CameraController& camera = StageCamera(driver);
    camera.SetPosition(CellArgument(arguments, 0));
    // Without a third word the camera keeps the zoom it has.
    camera.SetZoom(arguments.Get(2, camera.Zoom()));
    driver.Run("frames 1");
}

void Zoom(Driver& driver, const Arguments& arguments) {
    StageCamera(driver).SetZoom(arguments.Get<float>(0));
    driver.Run("frames 1");
}

void Overview(Driver& driver, const Arguments&) {
    CameraController& camera = StageCamera(driver);
    // The corners start inside out, so the first cell replaces both of them.
    Rect land{Vector2(FLT_MAX), Vector2(-FLT_MAX)};
    for (const auto [cell, model] : GameManager::current->terrainLayer->GetAllCells()) {
        const Vector2 middle = MiddleOf(Vector2(cell));
        land = {glm::min(land.min, middle), glm::max(land.max, middle)};
    }
    // Half the land, and three world units more on each side, since only the middles of cells were
    // measured.
    const Vector2 reach = land.Size() / 2.f + 3.f;
    // Zoom is half the height of the view, so the width has to be divided by the aspect. A reach
    // of 20 by 8 on a screen of aspect 2 gives max(5, 8, 10) = 10.
    const float zoom = std::max({5.f, reach.y, reach.x / Screen::Current().Aspect()});
    // The limits go first, so that they do not hold back the zoom and the position set below. They
    // are not put back afterwards.
    camera.SetBoundsEnabled(false);
    camera.TrySetMaxZoom(zoom);
    camera.SetZoom(zoom);
    camera.SetPosition({land.Center(), 0});
    driver.Run("frames 1");
}

void PrintCamera(Driver& driver, const Arguments&) {
    const CameraState state = StageCamera(driver).GetState();
    driver.Print("{:.2f} {:.2f} zoom {:.2f}", state.position.x, state.position.y, state.zoom);
}

// A finger that comes down earlier would mean nothing.
void LookAt(Driver& driver, Vector3 point) {
    // The pixel is worked out anew at each check, so it stays right while the camera still moves.
    driver.WaitUntil("a look at it", [&] { return Input::Current().HasSeen(InputTools::WorldToScreen(point)); }, 1);
}

void TapCell(Driver& driver, const Arguments& arguments) {
    CameraController& camera = StageCamera(driver);
    const Vector3 point = CellArgument(arguments, 0);
    BringIntoView(driver, camera, point, point);
    LookAt(driver, point);
    driver.Run(fmt::format("tap {} {}", Driver::Pixel(point), arguments.Get(2, 0.05)));
}

void TapThing(Driver& driver, const Arguments& arguments) {
    const GameEntity* thing = World().contentLayer->TryFindGameEntity(EntityFilter::Create(arguments.Get(0)));
    if (!thing) throw DataError("there is no such thing");
    // Uses the place where the object is drawn, not the cell it belongs to, and drops its height
    // coordinate before going back to the grid.
    const Vector2 seen = IsometricWorld::current->GlobalToGrid({Vector2(thing->Object().Position()), 0});
    driver.Run(fmt::format("tapcell {} {}", seen.x, seen.y));
}

void DragCell(Driver& driver, const Arguments& arguments) {
    CameraController& camera = StageCamera(driver);
    const Vector3 from = CellArgument(arguments, 0), to = CellArgument(arguments, 2);
    // Both ends must be in view together, since both pixels are fixed before the drag begins.
    BringIntoView(driver, camera, from, to);
    LookAt(driver, from);
    driver.Run(fmt::format("drag {} {} {} {}", Driver::Pixel(from), Driver::Pixel(to), arguments.Get(4, 0.3),
                           arguments.Get(5, 0.3)));
}

// Through the middle of each cell, in a fifth of a second each.
void Carry(Driver& driver, const Arguments& arguments) {
    constexpr int steps = 12;
    // Called only for its "start"; the camera itself stays where it is.
    StageCamera(driver);
    Vector3 at = CellArgument(arguments, 0);
    // A finger that is down already is led on without a new press, so one carry can follow
    // another. The first cell is then just the start of the path.
    if (!TouchInput::Current().IsFingerDown()) driver.Run("press " + Driver::Pixel(at) + "; wait 0.1");
    for (std::size_t word = 2; word < arguments.words.size(); word += 2) {
        // Keeps the old point as the start of this leg while the next cell becomes its end.
        const Vector3 from = std::exchange(at, CellArgument(arguments, word));
        // Counts from 1, so the first move is a twelfth of the way and the last one lands exactly
        // on the cell.
        for (int step = 1; step <= steps; ++step)
            driver.Run("move " + Driver::Pixel(Lerp(from, at, float(step) / steps)));
    }
}

void Drop(Driver& driver, const Arguments&) {
    // Releases where the pointer was last, so the finger does not jump before it lifts.
    const Vector2 finger = Input::Current().PointerPosition();
    Input::Current().Release(0, finger);
    driver.Run("frames 1");
}

void Debug(Driver& driver, const Arguments&) {
    StageCamera(driver).Object().Add<CameraDebugger>();
    GameManager::current->Object().Add<EmptyCellsDebugger>();
    GameManager::current->Object().Add<KeepersDebugger>();
    GameManager::current->Object().Add<ViewsDebugger>();
    GameManager::current->Object().Add<FenceDrawer>();
    driver.Run("frames 2");
}

const DriverCommands commands{
    {"look X Y [ZOOM]", "puts the camera over a cell, as far as the stage allows", Look},
    {"zoom ZOOM", "shows this many world units above the middle of the screen", Zoom},
    {"overview", "lifts the limits of the camera and shows the whole world", Overview},
    {"camera", "prints the place and the zoom of the camera", PrintCamera},
    {"debug", "from now on draws the camera's bounds, empty and reserved cells, work places, doors, goods and row 0",
     Debug},
    {"tapcell X Y [SECONDS]", "taps the middle of a cell, and so whatever is seen there", TapCell},
    {"tapthing FILTER", "taps the oldest such entity where it is seen, also in the air", TapThing},
    {"dragcell X Y X Y [SECONDS [REST]]", "drags from the middle of one cell to that of another", DragCell},
    {"carry X Y [X Y...]", "leads a finger from cell to cell, and leaves it down", Carry},
    {"drop", "lifts that finger", Drop},
};

}  // namespace
