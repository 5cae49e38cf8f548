#include "engine/input/TouchInput.h"

#include "engine/core/Frame.h"
#include "engine/render/Screen.h"

static bool IsNear(Vector2 a, Vector2 b, float units) {
    return glm::distance(a, b) < units * Screen::Current().PixelsPerInterfaceUnit();
}

TouchInput::TouchInput(Frame& frame) {
    Input& input = frame.Room<Input>();
    subscriptions += input.BoardTouchEvent.Subscribe([this](const Touch& touch) { Follow(touch); });
    subscriptions +=
        input.BoardWheelEvent.Subscribe([this](Vector2 at, float notches) { WheelEvent.Raise(at, notches); });
    subscriptions += input.DeliveredEvent.Subscribe([this] { Update(); });
}

TouchInput& TouchInput::Current() { return Frame::Current().Room<TouchInput>(); }

void TouchInput::Follow(const Touch& touch) {
    if (touch.phase == TouchPhase::Began) return AddFinger(touch);
    const auto finger = std::ranges::find(fingers, touch.id, &Touch::id);
    if (finger == fingers.end()) return;
    finger->position = touch.position;
    if (touch.phase != TouchPhase::Cancelled) StartDragIfMoved();
    if (touch.phase != TouchPhase::Moved) RemoveFinger(touch);
}

void TouchInput::AddFinger(const Touch& touch) {
    if (fingers.size() == 2) return;
    fingers.push_back(touch);
    if (fingers.size() == 1) {
        state = State::Resting;
        downAt = clocks.real;
        longTap = false;
        momentum.Start(touch.position);
        return FingerDownEvent.Raise(touch.position);
    }
    StopMotion({});
    state = State::Pinching;
    pinchStartDistance = PinchDistance();
    PinchStartEvent.Raise(PinchCenter());
}

void TouchInput::RemoveFinger(const Touch& touch) {
    const bool lifted = touch.phase == TouchPhase::Ended;
    const bool click = lifted && state == State::Resting;
    // Where the finger lifts counts, even if it got there within this frame.
    if (lifted && !click) Update();
    StopMotion(lifted ? momentum.Velocity() : Vector2());
    std::erase_if(fingers, [&](const Touch& finger) { return finger.id == touch.id; });
    if (!fingers.empty()) return;
    state = State::Idle;
    if (click) RaiseClick(touch.position);
    else lastClick.reset();
    FingerUpEvent.Raise();
}

void TouchInput::StartDragIfMoved() {
    const Touch finger = fingers.front();
    if (state != State::Resting || IsNear(finger.start, finger.position, dragStartDistance)) return;
    state = State::Dragging;
    correction = finger.position - finger.start;
    DragStartEvent.Raise(finger.start, longTap);
}

void TouchInput::StopMotion(Vector2 velocity) {
    const State before = std::exchange(state, State::Spent);
    if (before == State::Dragging) DragStopEvent.Raise(fingers.front().position, velocity);
    if (before == State::Pinching) PinchStopEvent.Raise();
}

// The third of three quick clicks is a single one again.
void TouchInput::RaiseClick(Vector2 position) {
    const bool doubleClick = !longTap && lastClick && downAt - lastClick->at <= doubleClickTime &&
                             IsNear(lastClick->position, position, doubleClickDistance);
    lastClick.reset();
    if (!doubleClick && !longTap) lastClick = Click{position, clocks.real};
    ClickEvent.Raise(position, doubleClick, longTap);
}

void TouchInput::Update() {
    if (fingers.empty()) return;
    const Touch finger = fingers.front();
    momentum.Follow(finger.position);
    if (state == State::Dragging) DragUpdateEvent.Raise(finger.start, finger.position, correction);
    if (state == State::Pinching) PinchUpdateEvent.Raise(PinchCenter(), PinchDistance() / pinchStartDistance);
    if (const double held = clocks.real - downAt; state == State::Resting && !longTap && held > longTapDelay) {
        longTap = held >= longTapTime;
        LongTapProgressEvent.Raise(longTap ? 1 : std::min(0.99, (held - longTapDelay) / (longTapTime - longTapDelay)));
    }
}
