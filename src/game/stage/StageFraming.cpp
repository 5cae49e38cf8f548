#include "game/stage/StageFraming.h"

#include <limits>

#include "engine/render/Screen.h"
#include "game/camera/CameraController.h"
#include "game/core/IsometricWorld.h"
#include "game/designs/GameWorldConfig.h"

namespace Game {
namespace {

// Interface units that the HUD takes: `min` at the left and the bottom, `max` at the right and the top.
// The bottom is that of the open info panel, which is higher where the screen is narrow.
constexpr Rect hudAcross{{130, 206}, {130, 100}}, hudNarrow{{100, 304}, {100, 100}}, hudUpright{{8, 366}, {8, 220}};
// World units around the middle of a cell: its rim, and the height of what stands on it.
constexpr Rect aroundCell{{-0.9f, -0.5f}, {0.9f, 1.1f}};
constexpr float sceneryHeight = 2.2f;  // so much of a tree or a landmark is kept on the screen

std::optional<Rect> BoardOf(const GameWorldConfig& design) {
    std::optional<Rect> board;
    for (const CellTerrainModel& cell : design.initialState.terrain.models) {
        if (cell.isDecorative) continue;
        const Vector2 middle = IsometricWorld::current->GridToGlobal(Vector3(cell.position));
        const Rect around{middle + aroundCell.min, middle + aroundCell.max};
        board = Union(board.value_or(around), around);
    }
    // Scenery may stand behind the upper row of the HUD.
    for (const auto& part : design.environment.parts)
        if (board) board->max.y = std::max(board->max.y, part.position.y + sceneryHeight - aroundCell.max.y);
    return board;
}

CameraState ViewOfStage(const GameWorldConfig& design, GameLevelType type, float mostZoom) {
    const Screen& screen = Screen::Current();
    CameraState view = design.initialState.camera;
    view.zoom /= std::min(1.f, screen.Aspect());
    const std::optional<Rect> board = BoardOf(design);
    using enum GameLevelType;
    if (!board || type == Garden || type == EventLocation || type == Editor) return view;

    const Rect hud = screen.Aspect() < 1 ? hudUpright : screen.Aspect() <= 1.5f ? hudNarrow : hudAcross;
    const Rect room{screen.SafeArea().min + hud.min * screen.PixelsPerInterfaceUnit(),
                    screen.SafeArea().max - hud.max * screen.PixelsPerInterfaceUnit()};
    // A small board is not blown up beyond the size at which the garden begins.
    constexpr float leastUnitsAcross = 7;
    const Vector2 needed = board->Size() / room.Size();
    const float whole = std::max({needed.x, needed.y, leastUnitsAcross / std::min(screen.Size().x, screen.Size().y)});
    const float unitsPerPixel = std::min(whole, 2 * mostZoom / screen.Size().y);
    view.zoom = unitsPerPixel * screen.Size().y / 2;
    view.position = {board->Center() + (screen.Area().Center() - room.Center()) * unitsPerPixel, 0};
    return view;
}

}  // namespace

// Upright, the whole of a wide board would come out too small for a finger.
CameraState OpeningView(const GameWorldConfig& design, GameLevelType type) {
    return ViewOfStage(design, type, *CameraController::TryGetDefaultMaxZoom());
}

CameraState FarthestView(const GameWorldConfig& design, GameLevelType type) {
    return ViewOfStage(design, type, std::numeric_limits<float>::infinity());
}

}  // namespace Game
