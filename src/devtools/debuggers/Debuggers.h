#pragma once

#include "engine/core/Object.h"

// Components that show developers what a stage keeps to itself. No scene has them: the driver's "debug" adds them.
namespace Game {

// Beside the camera's controller. It draws the soft bounds in green and the boundary in red.
class CameraDebugger : public Component {
public:
    void OnLateUpdate() override;
};

// Beside the GameManager. It draws the empty cells in green and the reserved ones in red.
class EmptyCellsDebugger : public Component {
public:
    void OnLateUpdate() override;
};

// Beside the GameManager. It draws the keepers' work places (reserved in blue, free in green), the doors of their
// homes, and, while a lesson keeps them on the screen, the rectangle from which the last flight took its goal.
class KeepersDebugger : public Component {
public:
    void OnLateUpdate() override;
};

// Beside the GameManager. It outlines the box into which an entity's view fits the goods that it shows, and marks the
// places that the view has for workers: a circle on the ground, and a bar as high as the keeper hovers.
class ViewsDebugger : public Component {
public:
    void OnLateUpdate() override;
};

// Beside the IsometricWorld. It draws a yellow line along one row of the grid, to line up scenery with.
class FenceDrawer : public Component {
public:
    void OnLateUpdate() override;

    int MinY = 0;
};

// Beside the IsometricWorld.
class IsometricWorldDebugger : public Component {
public:
    // Outlines the cells from (x, y) to (x + width, y + height) in red, for this frame.
    void DrawGridZone(float x, float y, float width, float height) const;

    Vector2 cellSize{1, 1};
};

}  // namespace Game
