#include "game/touch/PickController.h"

#include <algorithm>

#include "app/GameTime.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/storage/StorehouseController.h"
#include "game/touch/InputTools.h"
#include "game/touch/UserInteractionController.h"

namespace Game {
namespace {

bool IsKeeper(const GameEntity& entity) { return entity.description.category == EntityCategory::Creature; }

// A finger may hit it a little beside its picture, too.
bool IsDrawnAt(const GameEntity& entity, Vector2 place) {
    const auto covers = [place](const SpriteRenderer* part) { return part->Covers(place); };
    return entity.view && std::ranges::any_of(entity.Object().GetInTree<SpriteRenderer>(), covers);
}

bool MayHideOthers(const GameEntity& entity) { return IsKeeper(entity) || entity.description.size.x > 1; }

}  // namespace

WORLD_CONTROLLER(PickController)

void PickController::Prepare() {
    TouchInput& input = TouchInput::Current();
    untilDisposed += input.FingerDownEvent.Subscribe(std::bind_front(&PickController::OnFingerDown, this));
    untilDisposed += input.ClickEvent.Subscribe(std::bind_front(&PickController::OnClick, this));
    untilDisposed += input.FingerUpEvent.Subscribe([this] { OnFingerUp(); });
    untilDisposed += Input::Current().BoardLookEvent.Subscribe([this](Vector2 screenPoint, Seen& seen) {
        // From afar a cell is narrower than a finger trembles, but a thing can still be dragged to the next one.
        seen.reach = std::min(seen.reach, InputTools::CellWidth() * 0.6f);
        const GameEntity* entity = FindTarget(screenPoint);
        if (!entity) return;
        seen.thing = entity;
        seen.since = std::max(seen.since, InputTools::ShownSince(*entity));
        // A cloud can hang before a sign for hours. A keeper flies on, and nobody means it who wants to wake another.
        if (!IsKeeper(*entity) && IsDrawnAt(*entity, InputTools::ScreenToWorld(screenPoint)))
            seen.layer = EngineLayer(entity->view->SortLayer()).Index();
    });
}

void PickController::Deactivate() {
    OnFingerUp();
    BaseGameController::Deactivate();
}

GameEntity* PickController::IfThere(const Ref<GameEntity>& entity) const {
    const bool there = gesture && entity && !entity->destroyed && !manager->storehouseController->IsEntityBusy(*entity);
    return there ? entity.Get() : nullptr;
}

// The second half of a double tap belongs to what the first has hit, though the arrow has gone with that or a keeper
// has flown in between.
GameEntity* PickController::FindTarget(Vector2 screenPoint, bool toCarry) const {
    const bool isAtTip = glm::distance(InputTools::WorldToScreen(hand.tip), screenPoint) <= InputTools::FingerError();
    const bool isShown = isAtTip && hand.thing && !fieldController->IsEntityLocked(*hand.thing);
    GameEntity* top = isShown ? hand.thing.Get() : InputTools::FindTouchTarget(screenPoint, *fieldController);
    if (!top || !MayHideOthers(*top)) return top;

    const bool isSecondHalf = clocks.real - lastTap.at < TouchInput::Current().doubleClickTime &&
                              glm::distance(lastTap.point, screenPoint) < InputTools::FingerError();
    if (isSecondHalf && gameEntity && !gameEntity->destroyed) return gameEntity.Get();
    return isShown ? top : SeeThrough(*top, screenPoint, toCarry);
}

// A keeper or a large thing that is in front of what an arrow points at lets the touch through. A keeper also lets a
// tap through to a drop, a coin, a rain cloud or a glass dome that a finger would hit without keepers, and while it
// follows an order, to where others can be sent.
GameEntity* PickController::SeeThrough(GameEntity& top, Vector2 screenPoint, bool toCarry) const {
    if (!MayHideOthers(top)) return &top;
    const bool isKeeper = IsKeeper(top);
    const bool hovers = isKeeper && top.description.flying;
    const bool hasOrder = isKeeper && manager->Get<UserInteractionController>()->IsEntityBusy(top);
    const GameEntity* beneath =
        hovers ? InputTools::FindTouchTarget(screenPoint, *fieldController, std::not_fn(IsKeeper)) : nullptr;
    const auto isWanted = [&](const GameEntity& entity) {
        const bool isForATap = entity.description.healSource > 0 || entity.description.currencySourceAmount > 0 ||
                               entity.description.doubleMergeContainer || entity.description.rain;
        const bool givesWork = entity.Get<Harvestable>() || entity.Get<Constructable>();
        const bool isTapped = !toCarry && ((isForATap && &entity == beneath) || (hasOrder && givesWork));
        return (isTapped || !manager->Allows(EntityUse::Cover, entity)) && !fieldController->IsEntityLocked(entity);
    };
    GameEntity* behind = isWanted(top) ? nullptr : InputTools::GetTouchTarget(screenPoint, isWanted);
    return behind ? behind : &top;
}

// The hand itself does not count, or it would rest on whatever lies before the thing that it shows.
Vector2 PickController::FindPlaceToTouch(const GameEntity& entity) const {
    constexpr int farthest = 4;  // strides from the middle
    const Rect picture = entity.view->GetBounds();
    const Vector2 middle = picture.Center();
    for (int ring = 0; ring <= farthest; ++ring)
        for (int x = -ring; x <= ring; ++x)
            for (int y = -ring; y <= ring; ++y) {
                if (std::max(std::abs(x), std::abs(y)) < ring) continue;
                const Vector2 point = InputTools::WorldToScreen(middle) + InputTools::FingerError() * Vector2(x, y);
                const Vector2 worldPoint = InputTools::ScreenToWorld(point);
                if (!picture.Contains(worldPoint) || !Screen::Current().Area().Contains(point)) continue;
                GameEntity* top = InputTools::FindTouchTarget(point, *fieldController);
                if (top && SeeThrough(*top, point, false) == &entity && !InputTools::MayHitInterface(point))
                    return worldPoint;
            }
    return middle;
}

bool PickController::IsInPlainSight(const GameEntity& entity) const {
    const Rect picture = entity.view->GetBounds();
    return std::ranges::all_of(std::array{-0.25f, 0.f, 0.25f}, [&](float height) {
        const Vector2 point = picture.Center() + Vector2(0, height * picture.Size().y);
        return FindTarget(InputTools::WorldToScreen(point)) == &entity;
    });
}

// The hand slides, so a finger may come down anywhere beside its way.
bool PickController::FollowsLandHand(Vector2 start, Vector2 way) const {
    constexpr float leastCosine = 0.7f;
    const Vector2 tip = InputTools::WorldToScreen(handSeen.tip);
    const Vector2 shown = InputTools::WorldToScreen(handSeen.tip + handSeen.way) - tip;
    if (glm::dot(way, shown) <= leastCosine * glm::length(way) * glm::length(shown)) return false;
    const float share = std::clamp(glm::dot(start - tip, shown) / glm::dot(shown, shown), 0.f, 1.f);
    return glm::distance(start, tip + share * shown) < 4 * InputTools::FingerError();
}

void PickController::OnFingerDown(Vector2 screenPoint) {
    if (App::GameTime::Pause() || !IsActive()) return;
    longTapProgress =
        TouchInput::Current().LongTapProgressEvent.Subscribe([this](float progress) { OnLongTapProgress(progress); });
    handSeen = hand;
    grasped = FindTarget(screenPoint, true);
    gameEntity = FindTarget(screenPoint);
    onGround = !gameEntity;
    gesture = true;
}

void PickController::OnLongTapProgress(float progress) {
    if (progress < 1) return;
    longTapProgress.End();
    if (GameEntity* entity = Touched()) EntityLongTapEvent.Raise(*entity);
}

void PickController::OnClick(Vector2 screenPoint, bool doubleClick, bool longTap) {
    if (App::GameTime::Pause() || !IsActive() || !IsEnabled() || !gesture) return;
    const Vector3 point = InputTools::GetWorldPoint(screenPoint);
    lastTap = {screenPoint, clocks.real};
    if (Touched()) EntityTapEvent.Raise(*Touched());
    else if (onGround) PointTapEvent.Raise(point);

    if (GameEntity* entity = Touched()) (doubleClick ? OnDoubleClickEntity : EntityClickEvent).Raise(*entity, longTap);
    else (doubleClick ? OnDoubleClickPoint : PointClickEvent).Raise(point, longTap);
}

void PickController::OnFingerUp() {
    if (!std::exchange(gesture, false)) return;
    longTapProgress.End();
    ReleaseEvent.Raise();
}

}  // namespace Game
