#include "engine/ui/PointerRouter.h"

#include "engine/core/Frame.h"
#include "engine/ui/Canvas.h"

static constexpr float dragStartDistance = 14;  // units

// The nearest handler on or around the object that takes what is offered.
template <class Offer>
static PointerHandler* FirstToTake(SceneObject* object, Offer offer) {
    for (; object; object = object->Parent()) {
        const RectTransform* rectangle = RectTransform::Of(*object);
        PointerHandler* handler = rectangle ? rectangle->parts.handler : nullptr;
        if (handler && offer(*handler)) return handler;
    }
    return nullptr;
}

bool PointerHandler::IsInteractable() const {
    for (const SceneObject* object = &Object(); object; object = object->Parent()) {
        const RectTransform* rectangle = RectTransform::Of(*object);
        if (rectangle && rectangle->parts.group && !rectangle->parts.group->interactable) return false;
    }
    return interactable;
}

PointerRouter::PointerRouter() {
    Input::Current().overlay = this;
    delivered = Input::Current().DeliveredEvent.Subscribe([this] { Update(); });
}

PointerRouter::~PointerRouter() { Input::Current().overlay = nullptr; }

PointerRouter& PointerRouter::Current() { return Frame::Current().Room<PointerRouter>(); }

bool PointerRouter::TakeTouch(const Touch& touch) {
    const Ref<SceneObject> target = Canvases::Current().ObjectAt(touch.position);
    const bool onInterface = static_cast<bool>(target);
    if (finger) return onInterface;
    PressEvent.Raise(target.Get());
    if (!onInterface) return false;

    finger = touch;
    hit = target;
    momentum.Start(touch.position);
    if (!FirstToTake(hit.Get(), [](PointerHandler& handler) { return handler.OnCatch(); }))
        pressed = FirstToTake(hit.Get(), [&](PointerHandler& handler) { return handler.OnPress(touch); });
    return true;
}

void PointerRouter::FollowTouch(const Touch& touch) {
    if (!finger || finger->id != touch.id) return;
    finger = touch;
    if (touch.phase != TouchPhase::Cancelled) StartDragIfMoved();
    if (touch.phase != TouchPhase::Moved) End();
}

bool PointerRouter::TakeWheel(Vector2 position, float notches) {
    SceneObject* target = Canvases::Current().ObjectAt(position);
    FirstToTake(target, [&](PointerHandler& handler) { return handler.OnWheel(notches); });
    return target;
}

void PointerRouter::StartDragIfMoved() {
    const Touch touch = *finger;
    if (dragged || glm::distance(touch.start, touch.position) < dragStartDistance * Canvas::PixelsPerUnit()) return;
    dragged = FirstToTake(hit.Get(), [&](PointerHandler& handler) { return handler.OnDragStart(touch); });
    if (dragged && pressed) std::exchange(pressed, {})->OnRelease(touch, false);
}

void PointerRouter::Update() {
    if (!finger) return;
    const Touch touch = *finger;
    momentum.Follow(touch.position);
    // What was switched off under the finger has let go of it, and does not get it back.
    if (pressed && !pressed->IsActiveInTree()) pressed = {};
    if (dragged && !dragged->IsActiveInTree()) dragged = {}, hit = {};
    if (pressed) pressed->OnHold(touch, IsOverPressed());
    if (dragged) dragged->OnDrag(touch);
}

void PointerRouter::End() {
    const Touch touch = *finger;
    const bool lifted = touch.phase == TouchPhase::Ended;
    const bool click = lifted && pressed && IsOverPressed();
    const Ref<PointerHandler> wasPressed = std::exchange(pressed, {}), wasDragged = std::exchange(dragged, {});
    finger.reset();
    momentum.Follow(touch.position);
    if (wasDragged && wasDragged->IsActiveInTree()) {
        wasDragged->OnDrag(touch);
        wasDragged->OnDragStop(touch, lifted ? momentum.Velocity() : Vector2());
    }
    if (wasPressed && wasPressed->IsActiveInTree()) wasPressed->OnRelease(touch, click);
}

// Not if a dialog has come over it meanwhile. A pressed button shrinks, so a finger that rests counts as inside.
bool PointerRouter::IsOverPressed() const {
    const SceneObject* over = Canvases::Current().ObjectAt(finger->position);
    if (over && IsWithin(*over, pressed->Object())) return true;
    RectTransform& rectangle = pressed->Rectangle();
    const bool rests = glm::distance(finger->start, finger->position) < dragStartDistance * Canvas::PixelsPerUnit();
    const SceneObject* atMiddle = Canvases::Current().ObjectAt(rectangle.ScreenPoint(rectangle.LocalRect().Center()));
    return rests && atMiddle && IsWithin(*atMiddle, pressed->Object());
}
