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
    finger->meant = touch.meant;
    if (touch.phase != TouchPhase::Cancelled) StartMotion();
    if (touch.phase != TouchPhase::Moved) RemoveFinger(touch);
}

void TouchInput::AddFinger(const Touch& touch) {
    if (fingers.size() == 2) return;
    fingers.push_back(touch);
    if (fingers.size() == 1) return BeginGesture();
    if (state == State::Resting) return;
    fingers.front().start = fingers.front().position;
    StartPinch();
}

void TouchInput::BeginGesture() {
    state = State::Resting;
    longTap = false;
    momentum.Start(fingers.front().position);
    FingerDownEvent.Raise(fingers.front().start);
}

void TouchInput::RemoveFinger(const Touch& touch) {
    const bool lifted = touch.phase == TouchPhase::Ended;
    // Of two thumbs the later one is up first, so its tap is told first.
    if (state == State::Resting && touch.id != fingers.front().id) {
        std::swap(fingers[0], fingers[1]);
        FingerUpEvent.Raise();
        BeginGesture();
    }
    // Where the finger lifts counts, even if it got there within this frame, and so does how long it was down.
    if (lifted) Update();
    const bool rested = state == State::Resting;
    if (lifted && state == State::Dragging) DragStopEvent.Raise(touch.position, momentum.Velocity());
    else if (!rested) BreakMotion();
    std::erase_if(fingers, [&](const Touch& finger) { return finger.id == touch.id; });
    if (!rested && !fingers.empty()) return;

    state = State::Idle;
    if (rested && lifted && touch.meant) RaiseClick(touch);
    else lastClick.reset();
    FingerUpEvent.Raise();
    if (!fingers.empty()) BeginGesture();
}

void TouchInput::StartMotion() {
    if (state != State::Resting || std::ranges::none_of(fingers, &Touch::HasMoved)) return;
    if (fingers.size() == 2) return StartPinch();
    const Touch finger = fingers.front();
    state = State::Dragging;
    correction = finger.position - finger.start;
    DragStartEvent.Raise(finger.start, longTap);
}

void TouchInput::StartPinch() {
    BreakMotion();
    state = State::Pinching;
    pinchStartDistance = std::max(1.f, glm::distance(fingers[0].start, fingers[1].start));
    PinchStartEvent.Raise((fingers[0].start + fingers[1].start) / 2.f);
}

void TouchInput::BreakMotion() {
    const State before = std::exchange(state, State::Spent);
    if (before == State::Dragging) DragBreakEvent.Raise();
    if (before == State::Pinching) PinchStopEvent.Raise();
}

// The third of three quick clicks is a single one again.
void TouchInput::RaiseClick(const Touch& touch) {
    const bool doubleClick = !longTap && lastClick && touch.startedAt - lastClick->at <= doubleClickTime &&
                             touch.hit.thing == lastClick->touch.hit.thing &&
                             IsNear(lastClick->touch.position, touch.position, doubleClickDistance);
    lastClick.reset();
    if (!doubleClick && !longTap) lastClick = Click{touch, clocks.real};
    ClickEvent.Raise(touch.position, doubleClick, longTap);
}

void TouchInput::Update() {
    if (fingers.empty()) return;
    const Touch finger = fingers.front();
    momentum.Follow(finger.position);
    if (state == State::Dragging) DragUpdateEvent.Raise(finger.start, finger.position, correction);
    if (state == State::Pinching) PinchUpdateEvent.Raise(PinchCenter(), PinchDistance() / pinchStartDistance);
    if (state != State::Resting) return;
    if (const double held = clocks.real - finger.startedAt; !longTap && held > longTapDelay) {
        longTap = held >= longTapTime;
        LongTapProgressEvent.Raise(longTap ? 1 : std::min(0.99, (held - longTapDelay) / (longTapTime - longTapDelay)));
    }
}
