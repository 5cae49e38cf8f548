/*
 * Passes touches and the wheel on to the handlers of the interface, as the overlay of Input.
 * BeginTouch remembers the finger, what it hit and who took the press; FollowTouch keeps the
 * finger up to date, may turn the press into a drag, and ends the touch. Update runs on
 * DeliveredEvent and reports holding and dragging. A set `finger` means that a touch is being
 * followed: StartDragIfMoved, End and IsOverPressed read it without a test, so their callers have
 * to make sure of it.
 */
#include "engine/ui/PointerRouter.h"

#include "engine/core/Frame.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"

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

template <class Visit>
static void ForEachHandler(SceneObject* object, Visit visit) {
    // The visitor takes nothing, so the walk goes on up to the root.
    FirstToTake(object, [&](PointerHandler& handler) {
        visit(handler);
        return false;
    });
}

bool PointerHandler::IsInteractable() const {
    // The walk starts at the object itself, so a group on the same object counts too. One group
    // that forbids input is enough.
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

// Input holds a plain pointer to the router, which must not outlive it.
PointerRouter::~PointerRouter() { Input::Current().overlay = nullptr; }

PointerRouter& PointerRouter::Current() { return Frame::Current().Room<PointerRouter>(); }

std::optional<Seen> PointerRouter::Look(Vector2 point) {
    SceneObject* target = Canvases::Current().ObjectAt(point);
    if (!target) return {};
    const PointerHandler* handler = FirstToTake(target, [](PointerHandler&) { return true; });
    Seen seen{.thing = target, .onOverlay = true};
    if (const Canvas& canvas = *Canvas::Around(*target); canvas.worldSpace) seen.layer = canvas.LayerInScene().Index();
    if (!handler) return seen;
    seen.thing = handler;
    // The latest moment counts, so a change in an enclosing handler makes everything inside it new
    // as well.
    ForEachHandler(target, [&](const PointerHandler& each) { seen.since = std::max(seen.since, each.shownSince); });
    seen.costs = handler->costs;
    if (seen.costs) seen.reach /= 2;  // a flick pays nothing
    return seen;
}

void PointerRouter::BeginTouch(const Touch& touch) {
    constexpr double longestTap = 0.3;
    const Ref<SceneObject> target = touch.hit.onOverlay ? Canvases::Current().ObjectAt(touch.position) : nullptr;
    if (finger) {
        // A second finger takes over only if it hits the interface, nothing is being dragged, and
        // the first has been down for at least 0.3 seconds. Otherwise it is ignored, and not even
        // PressEvent is raised. The first one ends as cancelled, so its handler hears of a release
        // without a click.
        if (!target || dragged || clocks.real - finger->startedAt < longestTap) return;
        finger->phase = TouchPhase::Cancelled;
        End();
    }
    PressEvent.Raise(target.Get());
    if (!target) return;

    finger = touch;
    hit = target;
    momentum.Start(touch.position);
    ForEachHandler(hit.Get(), [](PointerHandler& handler) { handler.OnCatch(); });
    // A touch that is not meant presses nothing, but it is still followed and can become a drag.
    if (touch.meant) pressed = FirstToTake(hit.Get(), [&](PointerHandler& handler) { return handler.OnPress(touch); });
}

void PointerRouter::FollowTouch(const Touch& touch) {
    if (!finger || finger->id != touch.id) return;
    finger = touch;
    // This also runs for a finger that has just lifted, before End: if its movement arrives only
    // with its last report, it can still become a drag instead of a click.
    if (touch.phase != TouchPhase::Cancelled) StartDragIfMoved();
    if (touch.phase != TouchPhase::Moved) End();
}

bool PointerRouter::TakeWheel(Vector2 position, float notches) {
    SceneObject* target = Canvases::Current().ObjectAt(position);
    FirstToTake(target, [&](PointerHandler& handler) { return handler.OnWheel(notches); });
    // True for anything of the interface under the pointer, even if no handler took the wheel.
    return target;
}

void PointerRouter::StartDragIfMoved() {
    constexpr float longestSlip = 80;  // units of the interface, of a tap on whatever size of button
    const Touch touch = *finger;
    if (dragged || !touch.HasMoved()) return;
    dragged = FirstToTake(hit.Get(), [&](PointerHandler& handler) { return handler.OnDragStart(touch); });
    const bool isFar = glm::distance(touch.start, touch.position) > longestSlip * Canvas::PixelsPerUnit();
    // The press is given up when a handler takes the drag, when what was hit bears a price, or
    // when the finger has slipped more than 80 units, which is 160 pixels at 2 pixels per unit.
    // Emptying `pressed` before the call keeps End from releasing it a second time.
    if (pressed && (dragged || touch.hit.costs || isFar)) std::exchange(pressed, {})->OnRelease(touch, false);
}

void PointerRouter::Update() {
    if (!finger) return;
    const Touch touch = *finger;
    momentum.Follow(touch.position);
    // What was switched off under the finger has let go of it, and does not get it back.
    if (pressed && !pressed->IsActiveInTree()) pressed = {};
    // With `hit` empty as well, StartDragIfMoved finds nobody to offer the drag to for the rest of
    // this touch.
    if (dragged && !dragged->IsActiveInTree()) dragged = {}, hit = {};
    if (pressed) pressed->OnHold(touch, IsOverPressed());
    if (dragged) dragged->OnDrag(touch);
}

void PointerRouter::End() {
    const Touch touch = *finger;
    const bool lifted = touch.phase == TouchPhase::Ended;
    // This has to come before the clearing below, for IsOverPressed reads both `finger` and
    // `pressed`.
    const bool click = lifted && touch.meant && pressed && IsOverPressed();
    // The router is cleared before any handler is called, so the calls below work on copies and
    // find no touch in progress.
    const Ref<PointerHandler> wasPressed = std::exchange(pressed, {}), wasDragged = std::exchange(dragged, {});
    finger.reset();
    // The last position has to go in before Velocity is read.
    momentum.Follow(touch.position);
    if (wasDragged && wasDragged->IsActiveInTree()) {
        // A turned screen cancels the touch, whose position then means another place.
        if (lifted) wasDragged->OnDrag(touch);
        wasDragged->OnDragStop(touch, lifted ? momentum.Velocity() : Vector2());
    }
    if (wasPressed && wasPressed->IsActiveInTree()) wasPressed->OnRelease(touch, click);
}

// Not if a dialog has come over it meanwhile. A pressed button shrinks, so a finger that rests counts as inside.
bool PointerRouter::IsOverPressed() const {
    const SceneObject* over = Canvases::Current().ObjectAt(finger->position);
    if (over && IsWithin(*over, pressed->Object())) return true;
    RectTransform& rectangle = pressed->Rectangle();
    // The middle stands for the whole rectangle: if something else is topmost there, the button is
    // covered, and even a finger at rest does not count as inside.
    const SceneObject* atMiddle = Canvases::Current().ObjectAt(rectangle.ScreenPoint(rectangle.LocalRect().Center()));
    return !finger->HasMoved() && atMiddle && IsWithin(*atMiddle, pressed->Object());
}
