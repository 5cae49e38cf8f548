/*
 * These components read the state of the stage's controllers and draw it anew in each late update,
 * as the marks last only a frame. What is kept in grid coordinates goes through GridToGlobal
 * first, while camera bounds and view rectangles are outlined as they are. The components are
 * looked up on the debugger's own object and used without a check, so each debugger must sit where
 * its neighbours are. DrawGridZone is the exception in timing: it draws only when it is called.
 */
#include "devtools/debuggers/Debuggers.h"

#include "devtools/debuggers/DebugDrawer.h"
#include "engine/input/TouchCamera.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/behaviour/FreeFlyController.h"
#include "game/keepers/jobs/WorkersLayoutController.h"
#include "game/keepers/rest/RestController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/storage/EntityStorageView.h"

using namespace Utils::DebugDrawer;

namespace Game {
namespace {

constexpr Color green{0, 1, 0, 1}, red{1, 0, 0, 1}, blue{0, 0, 1, 1}, yellow{1, 1, 0, 1};
constexpr float cellMarkRadius = 0.3f, pointMarkRadius = 0.2f;

// For upright rectangles in world space, where y grows upwards: the left top corner is therefore
// min.x with max.y.
void Outline(const Rect& rect, Color color) {
    DrawRect({rect.min.x, rect.max.y, 0}, {rect.max.x, rect.min.y, 0}, color);
}

// A cell's outline on the ground, and a circle where the keeper hovers.
void DrawWorkPlace(const IsometricWorld& world, const WorkPlace& place, Color color) {
    // Offsets are added in grid space, before the projection, so the outline takes the slant of
    // the grid. A cell's centre is at its whole coordinates, hence the half steps to its corners.
    const auto corner = [&](float x, float y) {
        return world.GridToGlobal(place.GroundedPosition() + Vector3(x, y, 0));
    };
    DrawRect(corner(-0.5f, -0.5f), corner(0.5f, -0.5f), corner(-0.5f, 0.5f), corner(0.5f, 0.5f), color);
    DrawCircle(world.GridToGlobal(place.AbsolutePosition()), pointMarkRadius, color);
}

}  // namespace

void CameraDebugger::OnLateUpdate() {
    const TouchCamera& camera = *Object().FirstInTree<TouchCamera>();
    Outline(Object().Get<CameraController>()->GetSoftBounds(), green);
    Outline({camera.boundaryMin, camera.boundaryMax}, red);
}

void EmptyCellsDebugger::OnLateUpdate() {
    const GameManager& world = *Object().Get<GameManager>();
    const auto mark = [&](const Cells& cells, Color color) {
        for (const Cell cell : cells)
            DrawCircle(world.isometricWorld->GridToGlobal(Vector3(cell)), cellMarkRadius, color);
    };
    mark(world.gameFieldController->GetEmptyCells(), green);
    mark(world.gameFieldController->GetBusyCells(), red);
}

void KeepersDebugger::OnLateUpdate() {
    const GameManager& world = *Object().Get<GameManager>();
    const IsometricWorld& grid = *world.isometricWorld;
    world.Get<WorkersLayoutController>()->ForEach([&](const WorkerLayout& layout) {
        for (const WorkPlace& place : layout.available) DrawWorkPlace(grid, place, green);
        for (const auto [worker, place] : layout.reserved) DrawWorkPlace(grid, place, blue);
    });
    world.restController->ForEach([&](const RestPlace& home) {
        DrawCircle(grid.GridToGlobal(world.restController->GetEntrancePosition(home)), pointMarkRadius, green);
    });
    if (world.Get<FreeFlyController>()->clampToCameraBounds) Outline(world.Get<FreeFlyController>()->Bounds(), blue);
}

void ViewsDebugger::OnLateUpdate() {
    constexpr float footRadius = 0.4f, barWidth = 0.2f;
    for (const GameEntity* entity : Object().Get<GameManager>()->contentLayer->GetEntities()) {
        // An entity may have no view component, or one without a view at the moment; both are
        // passed over.
        const GameEntityView* view = entity->view ? entity->view->View() : nullptr;
        if (!view) continue;
        if (const auto* goods = view->GetExtender<EntityStorageView>())
            Outline(Transformed(Rect::Around(goods->additionalShift, goods->size), goods->container->LocalToWorld()),
                    yellow);
        const auto* workers = view->GetExtender<WorkersLayoutView>();
        // Without the extender the loop runs over an empty list. The conditional makes a copy of
        // the places, which lives as long as the loop.
        for (const Vector3 place : workers ? workers->places : std::vector<Vector3>()) {
            // Only x and y of a place go through the view's transform. Its z is a height, used
            // below as it is.
            const Vector2 foot = view->Object().LocalToWorld().Point(Vector2(place));
            DrawCircle({foot, 0}, footRadius, yellow);
            // The centre is raised by half the height so that the bar stands on the foot: with z =
            // 1.2 it is 0.6 up, and the bar reaches from 0 to 1.2.
            Outline(Rect::Around(foot + Vector2(0, place.z / 2), {barWidth, place.z}), yellow);
        }
    }
}

void FenceDrawer::OnLateUpdate() {
    constexpr float reach = 20;  // cells to each side
    const IsometricWorld& world = *Object().Get<IsometricWorld>();
    DrawLine(world.GridToGlobal(Vector3(reach, MinY, 0)), world.GridToGlobal(Vector3(-reach, MinY, 0)), yellow);
}

void IsometricWorldDebugger::DrawGridZone(float x, float y, float width, float height) const {
    const IsometricWorld& world = *Object().Get<IsometricWorld>();
    const Vector2 half{cellSize.x / 2, world.Config().cellSize.y / 2};
    // Both ends are widened by half a cell, so the far cell is included. With cells of size 1, x =
    // 2 and width = 3 give 1.5 to 5.5, which is the four cells 2 to 5; a width of 0 still outlines
    // one cell.
    const Vector2 min = Vector2(x, y) - half, max = Vector2(x + width, y + height) + half;
    const auto corner = [&](float across, float along) { return world.GridToGlobal(Vector3(across, along, 0)); };
    DrawRect(corner(min.x, min.y), corner(max.x, min.y), corner(min.x, max.y), corner(max.x, max.y), red);
}

}  // namespace Game
