#pragma once

#include "engine/core/Event.h"
#include "game/core/GameEntityComponent.h"
#include "game/core/view/EntityViewAnimation.h"
#include "game/data/Cell.h"

namespace Game {

class IsometricTransformController;
class LayerInteractionController;

// Where an entity is on the grid at this moment; z is its altitude.
struct IsometricTransform : GameEntityComponent {
    Vector3 Position() const { return position; }
    void SetPosition(Vector3 position);

    float Altitude() const { return position.z; }
    void SetAltitude(float altitude);

    // The setters keep the altitude.
    Vector3 GroundedPosition() const { return {position.x, position.y, 0}; }
    void SetGroundedPosition(Vector3 ground) { SetPosition({ground.x, ground.y, position.z}); }
    Cell GetCell() const { return CellAt(position); }
    void SetCell(Cell cell) { SetGroundedPosition(cell); }

    Event<IsometricTransform&, Vector3, Vector3> MoveEvent;  // from, to
    Event<IsometricTransform&> ChangeAltitudeEvent;          // whenever it is set, also to what it was

    FIELDS(IsometricTransform, position)

private:
    friend class IsometricTransformController;

    Vector3 position{};
    IsometricTransformController* system = nullptr;  // while the entity is in the world
};

// The cells that an entity takes. A ground entity takes them where it is going, however far its view still is from
// there.
struct LayerInteractionComponent : GameEntityComponent {
    int SizeInCells() const { return size.x * size.y; }
    // The offset from the snap target to the middle of the entity's cells, which lie towards smaller x and y.
    Vector3 PivotOffset() const { return {Vector2(1 - size) / 2.f, 0}; }

    // True if the entity stands on the ground; false if it is in the air and takes no cells of the field.
    bool LayerChild() const { return layerChild; }
    void SetLayerChild(bool onGround);

    Cell SnapTarget() const { return snapTarget; }
    void SetSnapTarget(Cell cell);
    // Sends the entity to its snap target. Without a view, and while the world loads, it is there at once.
    EntityAnimationAwaiter SnapToGrid();

    Vector2Int size{};  // LayerInteractionController changes it

    Event<GameEntity&, bool> OnLayerChildInteractionChange;
    Event<GameEntity&, Cell, Cell> OnSnapTargetChanged;  // from, to

    FIELDS(LayerInteractionComponent, size, Named("LayerChild", layerChild), Named("SnapTarget", snapTarget))

private:
    friend class LayerInteractionController;

    bool layerChild = true;
    Cell snapTarget{1, 1, 1};
    LayerInteractionController* system = nullptr;  // while the entity is in the world
};

struct GameEntityMetaData : GameEntityComponent {
    UnixMoment creationTimestamp;
    std::string name;            // of a keeper
    bool namedByChance = false;  // and not by the player

    FIELDS(GameEntityMetaData, creationTimestamp, NullIfEmpty(name), UnlessDefault(namedByChance))
};

struct Selectable : GameEntityComponent {
    bool longTapToSelect = false;
    bool selected = false;
};

struct Draggable : GameEntityComponent {
    bool dragging = false;
};

// Drawn as a flat picture, in the order of its cell.
struct Sorting2D : GameEntityComponent {
    int sortingOffset = 0;
};

// Drawn by its depth.
struct Sorting3D : GameEntityComponent {};

}  // namespace Game
