#include "game/camera/CameraController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/core/ComponentClass.h"
#include "engine/device/Preferences.h"
#include "engine/input/TouchCamera.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/StageUtils.h"
#include "game/designs/GameStageConfig.h"

namespace Game {

COMPONENT(CameraController)

// From 0 to 1, which a mouse reaches on the last pixel at each edge. Rows are counted from 1.
static Vector2 OnScreen(Vector2 finger) {
    return glm::clamp((finger - Vector2(0, 1)) / (Screen::Current().Size() - 1.f), 0.f, 1.f);
}

static constexpr Rect everywhere{Vector2(-FLT_MAX), Vector2(FLT_MAX)};
static constexpr char landDragsKey[] = "landDrags";
static constexpr int landDragsToLearn = 3;

static float FrameTime() { return static_cast<float>(clocks.engineDelta); }

void CameraController::OnCreated() {
    touchCamera = Object().FirstInTree<TouchCamera>();
    if (!touchCamera) throw DataError(Object().Path() + " has no TouchCamera");
    touchCamera->maxZoom = TryGetDefaultMaxZoom().value_or(touchCamera->maxZoom);
    touchCamera->overDragMargin = touchCamera->overZoomMargin = 0;
    leastZoom = touchCamera->minZoom;
    mostZoom = touchCamera->maxZoom;
    bounds = everywhere;
}

Camera& CameraController::GetCamera() const { return touchCamera->GetCamera(); }
float CameraController::Zoom() const { return touchCamera->Zoom(); }
float CameraController::FarthestZoom() const { return touchCamera->FarthestZoom(); }
float CameraController::CurrentZoomNormalized() const { return InverseLerp(leastZoom, mostZoom, Zoom()); }
Vector3 CameraController::Position() const { return touchCamera->Object().localPosition; }

void CameraController::SetZoom(float zoom) {
    StopAll();
    touchCamera->SetZoom(zoom);
}

void CameraController::SetPosition(Vector3 position) {
    StopAll();
    touchCamera->Object().localPosition = position;
}

CameraState CameraController::GetState() const { return {Position(), Zoom(), 0}; }

void CameraController::ApplyState(const CameraState& state) {
    touchCamera->Object().localPosition = state.position;
    touchCamera->SetZoom(std::max(state.zoom, touchCamera->minZoom));
}

std::optional<float> CameraController::TryGetDefaultMaxZoom() {
    const GameLevelType type = StageUtils::CurrentLevelType();
    if (type == GameLevelType::None) return {};
    return type == GameLevelType::Garden ? 26 : type == GameLevelType::Editor ? 175 : 12;
}

bool CameraController::TrySetMaxZoom(float value) {
    const std::optional<float> most = value < 5 ? TryGetDefaultMaxZoom() : value;
    if (!most) return false;
    StopAll();
    touchCamera->maxZoom = *most;
    return true;
}

void CameraController::SetBounds(const Rect& rect) {
    if (boundsEnabled) bounds = rect;
    touchCamera->boundaryMin = rect.min;
    touchCamera->boundaryMax = rect.max;
}

void CameraController::SetBoundsEnabled(bool value) {
    if (std::exchange(boundsEnabled, value) != value) SetBounds(value ? bounds : everywhere);
}

void CameraController::WidenLimitsFor(const CameraState& view) {
    const Vector2 half = Vector2(Screen::Current().Aspect(), 1) * view.zoom, middle = view.position;
    SetBounds({glm::min(bounds.min, middle - half), glm::max(bounds.max, middle + half)});
    touchCamera->maxZoom = std::max(touchCamera->maxZoom, view.zoom);
}

Rect CameraController::GetSoftBounds() const {
    return {touchCamera->boundaryMin + touchCamera->overDragMargin,
            touchCamera->boundaryMax - touchCamera->overDragMargin};
}

Vector3 CameraController::ClampPosition(Vector3 position) const {
    const Vector2 half = GetWorldSpaceBounds().Size() / 2.f;
    const Vector2 least = GetSoftBounds().min + half, most = GetSoftBounds().max - half;
    const auto clamped = [&](int axis) {
        return least[axis] > most[axis] ? (least[axis] + most[axis]) / 2
                                        : std::clamp(position[axis], least[axis], most[axis]);
    };
    return {clamped(0), clamped(1), 0};
}

Vector3 CameraController::IntoReach(Vector3 gridPosition) {
    constexpr float hud = 2;  // covers less, if the player zooms in
    const CameraController* camera = StageUtils::CurrentCamera();
    if (!camera) return gridPosition;
    const Rect bounds = camera->GetSoftBounds();
    const Vector2 place = IsometricWorld::current->GridToGlobal(gridPosition);
    const Vector2 inside = glm::clamp(place, bounds.min + hud, bounds.max - hud);
    return gridPosition + Vector3(IsometricWorld::current->OffsetGlobalToGrid(inside - place), 0);
}

bool CameraController::AllowInteraction() const { return touchCamera->IsEnabled(); }
bool CameraController::IsLocked() const { return touchCamera->movementLocked; }
void CameraController::SetCameraLock(bool value) { touchCamera->movementLocked = touchCamera->pinchLocked = value; }
void CameraController::StopDragging() { touchCamera->AbortDrag(); }

void CameraController::SetAllowInteraction(bool value) {
    touchCamera->SetEnabled(value);
    SetCameraLock(!value);
    StopDragging();
}

void CameraController::StopAll() {
    StopZooming();
    StopMoving();
    StopFollowing();
    StopDragging();
}

void CameraController::MoveTo(Vector3 worldPosition) {
    StopAll();
    moving = StartRoutine(Move(worldPosition));
}

void CameraController::Show(Cell cell) {
    if (!SeesClearly(cell)) MoveTo(IsometricWorld::current->GridToGlobal(Vector3(cell)));
}

// The move tracks its own position, so it also ends when the bounds hold the camera back.
Routine CameraController::Move(Vector2 goal) {
    Vector2 place = Position();
    for (float time = 0.2f; glm::distance(place, goal) >= 1e-5f; time += FrameTime()) {
        place = Lerp(place, goal, time / 2);
        Approach(place, 1);
        co_await NextFrame();
    }
}

void CameraController::ZoomTo(float zoom) {
    StopZooming();
    zooming = StartRoutine(ChangeZoom(zoom));
}

void CameraController::GlanceAt(Vector3 worldPosition, float zoom, float seconds) {
    StopAll();
    moving = StartRoutine(Glance(worldPosition, zoom, seconds));
}

Routine CameraController::Glance(Vector2 place, float zoom, float seconds) {
    const Vector2 before = Position();
    const float zoomBefore = Zoom();
    if (zoom < zoomBefore) ZoomTo(zoom);
    co_await Move(place);
    co_await Seconds(seconds);
    ZoomTo(zoomBefore);
    co_await Move(before);
}

float CameraController::WidenForUpright(float zoom) const {
    const Vector2 view = GetWorldSpaceBounds().Size();
    return zoom * std::max(1.f, view.y / view.x);
}

Routine CameraController::ChangeZoom(float goal) {
    constexpr float seconds = 0.3f;
    const float start = Zoom();
    for (float time = 0; time < seconds; time += FrameTime()) {
        touchCamera->SetZoom(Lerp(start, goal, Eased(Ease::InOutSine, time / seconds)));
        co_await NextFrame();
    }
    touchCamera->SetZoom(goal);
}

void CameraController::Shake(const CameraShakeAnimation& config, float delay) {
    StopShaking();
    if (shaker) shaking = StartRoutine(Rattle(config, delay));
}

void CameraController::StopShaking() {
    StopRoutine(shaking);
    if (shaker) shaker->localPosition = {};
}

Routine CameraController::Rattle(CameraShakeAnimation config, float delay) {
    co_await Seconds(delay);
    for (float time = 0; time < config.duration; time += FrameTime()) {
        shaker->localPosition = {0, config.curveY.Evaluate(time / config.duration) * config.amplitude, 0};
        co_await NextFrame();
    }
    shaker->localPosition = {};
}

void CameraController::Follow(SceneObject& target, FollowBehaviour behaviour, Vector3 offset) {
    StopAll();
    followTarget = &target;
    followBehaviour = behaviour;
    followTargetOffset = offset;
}

void CameraController::OnEnabled() {
    whileEnabled += TouchInput::Current().FingerDownEvent.Subscribe([this](Vector2 finger) {
        grip = OnScreen(finger);
        if (IsLocked()) return;
        StopMoving();
        StopZooming();
    });
}

void CameraController::OnUpdate() {
    ReportGestures();
    if (touchCamera->IsDragging()) StopFollowing();
    if (!followTarget) return;
    const float share = 5 * FrameTime();
    if (followBehaviour == FollowBehaviour::active) Approach(followTarget->Position() + followTargetOffset, share);
    else if (!IsLocked()) Approach(LazyGoal(), share);
}

void CameraController::Approach(Vector2 goal, float share) {
    Vector3& position = touchCamera->Object().localPosition;
    position = {Lerp(Vector2(position), goal, share), position.z};
}

// The camera position that brings the finger back inside the middle 80 % of the screen. Who takes up a thing outside of
// it wants the land to stay at first, so there it follows only beyond the place where the finger came down.
Vector2 CameraController::LazyGoal() {
    constexpr float edge = 0.1f;
    const Vector2 finger = OnScreen(TouchInput::Current().FingerPosition());
    Vector2 way{};
    for (const int axis : {0, 1}) {
        const float place = finger[axis];
        if (place == std::clamp(place, edge, 1 - edge)) grip[axis] = 0.5f;
        const float low = std::min(grip[axis], edge), high = std::max(grip[axis], 1 - edge);
        if (place < low) way[axis] = edge * (place - low) / low;
        if (place > high) way[axis] = edge * (place - high) / (1 - high);
    }
    return Vector2(Position()) + way * GetWorldSpaceBounds().Size();
}

bool CameraController::PlayerKnowsHowToDrag() {
    return Preferences::Current().GetInt(landDragsKey) >= landDragsToLearn;
}

// Tells analytics of each drag and pinch that has ended, unless it was a slip of the finger.
void CameraController::ReportGestures() {
    const GameStageConfig* stage = StageUtils::CurrentConfig();
    if (touchCamera->IsDragging()) dragStart = dragStart.value_or(Position());
    else if (const float distance = glm::distance(Position(), std::exchange(dragStart, {}).value_or(Position()));
             distance > 0.8f) {
        App::PVAnalyticsEvent(App::AEvent::cameraDrag, {{"distance", distance}, {"level", stage}}).Send();
        if (!PlayerKnowsHowToDrag())
            Preferences::Current().SetInt(landDragsKey, Preferences::Current().GetInt(landDragsKey) + 1);
    }

    if (touchCamera->IsPinching()) pinchStart = pinchStart.value_or(Zoom());
    else if (const float change = Zoom() - std::exchange(pinchStart, {}).value_or(Zoom()); std::abs(change) > 0.2f)
        App::PVAnalyticsEvent(App::AEvent::cameraZoom, {{"zoom", change}, {"level", stage}}).Send();
}

Rect CameraController::GetWorldSpaceBounds() const { return GetCamera().View(); }

bool CameraController::Sees(Cell cell, float edge) {
    const CameraController* camera = StageUtils::CurrentCamera();
    if (!camera) return true;
    const Vector2 place = camera->GetCamera().WorldToViewport(IsometricWorld::current->GridToGlobal(cell));
    return place == glm::clamp(place, edge, 1 - edge);
}

Rect CameraController::BoundsWorldToScreen(const Rect& worldBounds) const {
    return {GetCamera().WorldToScreen(worldBounds.min), GetCamera().WorldToScreen(worldBounds.max)};
}

Vector3 CameraController::GetIsometricPositionUnderCamera() {
    const CameraController* camera = StageUtils::CurrentCamera();
    return camera ? IsometricWorld::current->GlobalToGrid(camera->GetCentralWorldPoint()) : Vector3();
}

}  // namespace Game
