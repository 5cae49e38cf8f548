#include "devtools/debuggers/Debuggers.h"

#include "devtools/debuggers/DebugDrawer.h"
#include "engine/input/TouchCamera.h"
#include "game/camera/CameraController.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"

using namespace Utils::DebugDrawer;

namespace Game {
namespace {

constexpr Color green{0, 1, 0, 1}, red{1, 0, 0, 1};
constexpr float cellMarkRadius = 0.3f;

void Outline(const Rect& rect, Color color) {
    DrawRect({rect.min.x, rect.max.y, 0}, {rect.max.x, rect.min.y, 0}, color);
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

void IsometricWorldDebugger::DrawGridZone(float x, float y, float width, float height) const {
    const IsometricWorld& world = *Object().Get<IsometricWorld>();
    const Vector2 half{cellSize.x / 2, world.Config().cellSize.y / 2};
    const Vector2 min = Vector2(x, y) - half, max = Vector2(x + width, y + height) + half;
    const auto corner = [&](float across, float along) { return world.GridToGlobal(Vector3(across, along, 0)); };
    DrawRect(corner(min.x, min.y), corner(max.x, min.y), corner(min.x, max.y), corner(max.x, max.y), red);
}

}  // namespace Game
