#include "game/touch/InputTools.h"

#include <ranges>

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "game/camera/CameraController.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"
#include "game/touch/Collider2D.h"

namespace Game::InputTools {

// Of two in one row, the later in the scene is drawn over the earlier.
static bool IsDrawnOver(const GameEntity& entity, const GameEntity& other) {
    const auto place = [](const ViewComponent& view) {
        return std::tuple(view.SortLayer(), view.SortingOrder() + view.SortingOffset(),
                          view.entity->Object().SiblingIndex());
    };
    return place(*entity.view) > place(*other.view);
}

static bool IsSmaller(const GameEntity& entity, const GameEntity& other) {
    const int width = entity.description.size.x, otherWidth = other.description.size.x;
    return width != otherWidth ? width < otherWidth : IsDrawnOver(entity, other);
}

static GameEntity* Best(const std::vector<Collider2D*>& near, auto isHit, const EntityPredicate& counts,
                        auto isBetter) {
    GameEntity* best = nullptr;
    for (const Collider2D* collider : near | std::views::filter(isHit)) {
        GameEntity* entity = collider->Object().GetInParents<GameEntity>();
        if (!entity || !entity->view || (counts && !counts(*entity))) continue;
        if (!best || isBetter(*entity, *best)) best = entity;
    }
    return best;
}

// An entity that shows through a gap in another's picture wins over that other entity. Of two gaps, that of the smaller
// counts: a bell can stand behind a gazebo.
GameEntity* GetTouchTarget(Vector2 screenPoint, const EntityPredicate& counts) {
    const Vector2 point = ScreenToWorld(screenPoint);
    const std::vector<Collider2D*> near = Collider2D::Near(point);
    GameEntity* seen = Best(near, [&](const Collider2D* each) { return each->Overlaps(point); }, counts, IsDrawnOver);
    return seen ? seen : Best(near, [&](const Collider2D* each) { return each->Surrounds(point); }, counts, IsSmaller);
}

GameEntity* FindTouchTarget(Vector2 screenPoint, const GameFieldContentController& field,
                            const EntityPredicate& counts) {
    GameEntity* top = GetTouchTarget(screenPoint, counts);
    if (top && !top->destroyed && (!top->layerInteraction->LayerChild() || !field.IsEntityLocked(*top))) return top;

    const Entities standing = field.GetEntities(CellAt(GetWorldPoint(screenPoint)));
    for (GameEntity* entity : standing | std::views::reverse) {
        if (counts && !counts(*entity)) continue;
        if (!entity->view || (entity->view->Visible() && entity->view->IsNotMoving())) return entity;
    }
    return nullptr;
}

RealMoment ShownSince(const GameEntity& entity) {
    const std::vector<Collider2D*> colliders = entity.Object().GetInTree<Collider2D>();
    const auto oldest = std::ranges::min_element(colliders, {}, &Collider2D::ShownSince);
    return oldest == colliders.end() ? RealMoment() : (*oldest)->ShownSince();
}

float CellWidth() {
    const Vector2 step = WorldToScreen(IsometricWorld::current->OffsetGridToGlobal({1, 0})) - WorldToScreen({});
    return glm::length(step) / Screen::Current().PixelsPerInterfaceUnit();
}

float FingerError() { return 32 * Screen::Current().PixelsPerInterfaceUnit(); }

bool MayHitInterface(Vector2 screenPoint) {
    for (const int x : {-1, 0, 1})
        for (const int y : {-1, 0, 1})
            if (Canvases::Current().ObjectAt(screenPoint + FingerError() * Vector2(x, y))) return true;
    return false;
}

// At what lies across the edge of the screen a hand points inside the picture, nearest to the middle.
WayOnScreen WayTo(const GameEntity& entity) {
    const Rect view = StageUtils::CurrentCamera()->GetWorldSpaceBounds(), picture = entity.view->GetBounds();
    const Vector2 rim = picture.Size() / 4.f;
    const Vector2 way = glm::clamp(view.Center(), picture.min + rim, picture.max - rim) - view.Center();
    const Vector2 shares = glm::abs(way) * 2.f / view.Size();
    return {way, std::max(shares.x, shares.y)};
}

bool IsInReach(const GameEntity& entity) {
    if (!entity.view || !entity.view->Visible()) return false;
    const CameraController* camera = StageUtils::CurrentCamera();
    const auto [way, length] = camera ? WayTo(entity) : WayOnScreen();
    if (length < freeOfButtons || length >= 1) return length < 1;
    return !MayHitInterface(WorldToScreen(Vector2(camera->GetCentralWorldPoint()) + way));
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
