#include "game/camera/InputTools.h"

#include <ranges>

#include "engine/render/Camera.h"
#include "engine/ui/RectTransform.h"
#include "game/camera/Collider2D.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/views/entity/ViewComponent.h"

namespace Game::InputTools {

// Of two in one row, the later in the scene is drawn over the earlier.
static bool IsDrawnOver(const GameEntity& entity, const GameEntity& other) {
    const auto place = [](const ViewComponent& view) {
        return std::tuple(view.SortLayer(), view.SortingOrder() + view.SortingOffset(),
                          view.entity->Object().SiblingIndex());
    };
    return place(*entity.view) > place(*other.view);
}

static GameEntity* Topmost(const std::vector<Collider2D*>& colliders, const EntityPredicate& counts) {
    GameEntity* best = nullptr;
    for (const Collider2D* collider : colliders) {
        GameEntity* entity = collider->Object().GetInParents<GameEntity>();
        if (!entity || !entity->view || (counts && !counts(*entity))) continue;
        if (!best || IsDrawnOver(*entity, *best)) best = entity;
    }
    return best;
}

// An entity that shows through a gap in another's picture wins over that other entity.
GameEntity* GetTouchTarget(Vector2 screenPoint, const EntityPredicate& counts) {
    const Vector2 point = ScreenToWorld(screenPoint);
    GameEntity* seen = Topmost(Collider2D::OverlapPoint(point), counts);
    return seen ? seen : Topmost(Collider2D::SurroundPoint(point), counts);
}

GameEntity* FindTouchTarget(Vector2 screenPoint, const GameFieldContentController& field) {
    GameEntity* top = GetTouchTarget(screenPoint);
    if (top && !top->destroyed && (!top->layerInteraction->LayerChild() || !field.IsEntityLocked(*top))) return top;

    const Entities standing = field.GetEntities(CellAt(GetWorldPoint(screenPoint)));
    for (GameEntity* entity : standing | std::views::reverse)
        if (!entity->view || entity->view->IsNotMoving()) return entity;
    return nullptr;
}

Vector3 GetWorldPoint(Vector2 screenPoint) {
    return IsometricWorld::current->GlobalToGrid({ScreenToWorld(screenPoint), 0});
}

Vector2 ScreenToWorld(Vector2 screenPoint) {
    return Camera::Main() ? Camera::Main()->ScreenToWorld(screenPoint) : screenPoint;
}

Vector2 WorldToScreen(Vector2 worldPoint) {
    return Camera::Main() ? Camera::Main()->WorldToScreen(worldPoint) : worldPoint;
}

Vector2 RectTransformRelativePosition(RectTransform& from, RectTransform& to) {
    return to.anchoredPosition + to.LocalPoint(from.ScreenPoint());
}

}  // namespace Game::InputTools
