#pragma once

#include <functional>

#include "engine/core/Clock.h"
#include "engine/core/Math.h"

class RectTransform;

namespace Game {

class GameEntity;
class GameFieldContentController;

// What lies under a point of the screen.
namespace InputTools {

using EntityPredicate = std::function<bool(const GameEntity&)>;

// The entity whose picture is on top there, or none. With a predicate, here and below only those count that it accepts.
GameEntity* GetTouchTarget(Vector2 screenPoint, const EntityPredicate& counts = {});
// The entity that a touch means: the one on top, unless it is locked; else the one that stands still on that cell.
GameEntity* FindTouchTarget(Vector2 screenPoint, const GameFieldContentController& field,
                            const EntityPredicate& counts = {});

// When the entity came into view; not set for one without a picture.
RealMoment ShownSince(const GameEntity& entity);

// How far apart the middles of two neighbouring cells are seen, in units of the interface.
float CellWidth();

// In pixels: how far from its aim a finger may come down.
float FingerError();
// Whether a button or a panel lies so close to the point that a finger may hit it instead.
bool MayHitInterface(Vector2 screenPoint);
constexpr float freeOfButtons = 0.3f;  // on a way to the edge: no button lies nearer, on tablets neither

// From the middle of the screen to where a hand can point at the entity.
struct WayOnScreen {
    Vector2 way{};     // in the world
    float length = 0;  // the edge of the screen is at 1
};
WayOnScreen WayTo(const GameEntity& entity);
// Whether it is seen, out of the mist and not under a button.
bool IsInReach(const GameEntity& entity);

// The position on the grid, on the ground.
Vector3 GetWorldPoint(Vector2 screenPoint);

// Through the main camera.
Vector2 ScreenToWorld(Vector2 screenPoint);
Vector2 WorldToScreen(Vector2 worldPoint);

// The anchored position that puts the pivot of `to` where that of `from` is on the screen.
Vector2 RectTransformRelativePosition(RectTransform& from, RectTransform& to);

}  // namespace InputTools
}  // namespace Game
