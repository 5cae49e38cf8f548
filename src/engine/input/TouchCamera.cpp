#include "engine/input/TouchCamera.h"

#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"

COMPONENT(TouchCamera)

namespace {

constexpr float friction = 4.5f, springRate = 12, wheelRate = 18;  // each per second
constexpr float restingSpeed = 8, fastestGlide = 5000;             // pixels per second
constexpr float catchSpeed = 500;                                  // units of the interface per second
constexpr float zoomPerNotch = 1.15f;

// The share of a way that is covered in this time at this rate, at any frame rate.
float Approach(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

}  // namespace

Camera& TouchCamera::GetCamera() const { return *Object().Get<Camera>(); }

float TouchCamera::Zoom() const { return GetCamera().orthographicSize; }

void TouchCamera::SetZoom(float zoom) {
    GetCamera().orthographicSize = zoom;
    wheelZoom.reset();
}

void TouchCamera::AbortDrag() {
    mayDrag = !TouchInput::Current().IsFingerDown();
    grabbed.reset();
    velocity = {};
}

void TouchCamera::OnEnabled() {
    TouchInput& input = TouchInput::Current();
    mayDrag = !input.IsFingerDown();
    // A finger on ground that runs only stops it.
    whileEnabled += Input::Current().BoardLookEvent.Subscribe([this](Vector2, Seen& seen) {
        if (speed > catchSpeed * Screen::Current().PixelsPerInterfaceUnit()) seen.since = clocks.real;
    });
    whileEnabled += input.FingerDownEvent.Subscribe([this](Vector2) { velocity = {}; });
    whileEnabled += input.DragUpdateEvent.Subscribe([this](Vector2 start, Vector2 now, Vector2) { Drag(start, now); });
    whileEnabled += input.DragStopEvent.Subscribe([this](Vector2, Vector2 momentum) { StopDrag(momentum); });
    whileEnabled += input.DragBreakEvent.Subscribe([this] { StopDrag({}); });
    whileEnabled += input.FingerUpEvent.Subscribe([this] { mayDrag = true; });
    whileEnabled += input.PinchStartEvent.Subscribe([this](Vector2 center) {
        if (!pinchLocked) pinch = Pinch{WorldPoint(center), Zoom()};
    });
    whileEnabled += input.PinchUpdateEvent.Subscribe([this](Vector2 at, float spread) { UpdatePinch(at, spread); });
    whileEnabled += input.PinchStopEvent.Subscribe([this] { pinch.reset(); });
    whileEnabled += input.WheelEvent.Subscribe([this](Vector2 at, float notches) { TurnWheel(at, notches); });
}

void TouchCamera::OnDisabled() {
    AbortDrag();
    pinch.reset();
    wheelZoom.reset();
}

void TouchCamera::Drag(Vector2 start, Vector2 current) {
    if (movementLocked) AbortDrag();
    if (!mayDrag) return;
    if (!grabbed) grabbed = WorldPoint(start);
    PutUnder(*grabbed, current);
    // Held at the boundary, the ground slips under the finger, and so follows at once when that turns back.
    const Vector2 position = Object().Position();
    MoveBy(Clamped(position, 0) - position);
    grabbed = WorldPoint(current);
}

void TouchCamera::StopDrag(Vector2 momentum) {
    if (std::exchange(grabbed, {})) velocity = -MoveTowards(Vector2(), momentum, fastestGlide);
}

void TouchCamera::UpdatePinch(Vector2 center, float spread) {
    if (pinchLocked) pinch.reset();
    if (!pinch) return;
    SetZoom(std::max(minZoom - overZoomMargin, std::min(pinch->startZoom / spread, FarthestZoom() + overZoomMargin)));
    if (!movementLocked) PutUnder(pinch->grabbed, center);
}

void TouchCamera::TurnWheel(Vector2 point, float notches) {
    if (pinchLocked) return;
    const float goal = (wheelZoom ? wheelZoom->goal : Zoom()) * std::pow(zoomPerNotch, -notches);
    wheelZoom = WheelZoom{point, std::max(minZoom, std::min(goal, FarthestZoom()))};
}

void TouchCamera::OnLateUpdate() {
    const auto seconds = static_cast<float>(clocks.realDelta);
    const Vector2 before = Object().Position();
    Glide(seconds);
    KeepInside(seconds);
    const float way = glm::distance(before, Vector2(Object().Position())) * GetCamera().PixelsPerUnit();
    speed = velocity == Vector2() ? 0 : way / std::max(seconds, 0.001f);
}

void TouchCamera::Glide(float seconds) {
    if (movementLocked || glm::length(velocity) < restingSpeed) velocity = {};
    MoveBy(velocity / GetCamera().PixelsPerUnit() * Approach(friction, seconds) / friction);
    velocity *= 1 - Approach(friction, seconds);

    if (!wheelZoom) return;
    const auto [around, goal] = *wheelZoom;
    const Vector2 held = WorldPoint(around);
    if (std::abs(Zoom() - goal) < goal * 0.001f) SetZoom(goal);
    else GetCamera().orthographicSize = Lerp(Zoom(), goal, Approach(wheelRate, seconds));
    if (!movementLocked) PutUnder(held, around);
}

void TouchCamera::KeepInside(float seconds) {
    const float spring = IsDragging() || IsPinching() ? 0 : Approach(springRate, seconds);
    const auto limited = [this](float zoom, float margin) {
        return std::max(minZoom - margin, std::min(zoom, FarthestZoom() + margin));
    };
    const float zoom = limited(Zoom(), overZoomMargin);
    GetCamera().orthographicSize = Lerp(zoom, limited(zoom, 0), spring);

    constexpr float mostGive = 0.06f;  // of the zoom
    give = IsDragging() ? mostGive * Zoom() : Lerp(give, 0.f, Approach(springRate, seconds));
    const Vector2 position = Object().Position(), inside = Clamped(position, 0);
    MoveBy(Lerp(inside, Clamped(inside, overDragMargin), spring) - position);
}

// Once all of the boundary is seen, nothing more comes into view.
float TouchCamera::FarthestZoom() const {
    const Vector2 half = (boundaryMax - boundaryMin) / 2.f;
    return std::min(maxZoom, std::max(half.x / Screen::Current().Aspect(), half.y));
}

void TouchCamera::PutUnder(Vector2 worldPoint, Vector2 screenPoint) { MoveBy(worldPoint - WorldPoint(screenPoint)); }

void TouchCamera::MoveBy(Vector2 way) {
    if (way != Vector2()) Object().SetPosition(Object().Position() + Vector3(way, 0));
}

Vector2 TouchCamera::WorldPoint(Vector2 screenPoint) const { return GetCamera().ScreenToWorld(screenPoint); }

Vector2 TouchCamera::Clamped(Vector2 position, float margin) const {
    const Vector2 half = Vector2(Screen::Current().Aspect(), 1) * Zoom() + margin;
    const Vector2 low = boundaryMin + half, high = boundaryMax - half, middle = (low + high) / 2.f;
    const Vector2 room = glm::max((high - low) / 2.f, give);
    return glm::clamp(position, middle - room, middle + room);
}
