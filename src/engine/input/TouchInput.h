#pragma once

#include <algorithm>
#include <optional>

#include "engine/input/Input.h"
#include "engine/input/Momentum.h"

// The gestures on the board, the same for fingers and the mouse. Touches that begin on the interface never get here.
// One gesture lasts from the first finger down to the last finger up, and is told in this order:
//
//   finger down, long-tap progress..., then a click or a drag (start, updates, stop or break) or neither, finger up
//
// A second finger breaks a drag and begins a pinch; such a gesture, like a cancelled one, has no click. As long as no
// finger moves, each of two taps for itself. Points are pixels on the screen, times real seconds.
class TouchInput {
public:
    explicit TouchInput(Frame& frame);
    static TouchInput& Current();

    Event<Vector2> FingerDownEvent;
    Event<float> LongTapProgressEvent;      // every frame while the finger rests, the last time with 1
    Event<Vector2, bool, bool> ClickEvent;  // point, double click, long tap
    Event<> FingerUpEvent;

    Event<Vector2, bool> DragStartEvent;  // where the finger went down, and whether it was a long tap until now
    // Every frame: start, current point, and the way that the finger had gone before it counted as a drag.
    Event<Vector2, Vector2, Vector2> DragUpdateEvent;
    Event<Vector2, Vector2> DragStopEvent;  // the finger has lifted: point, momentum in pixels per second
    Event<> DragBreakEvent;                 // another finger, a call or a turned screen has ended it

    Event<Vector2> PinchStartEvent;          // the middle between the fingers
    Event<Vector2, float> PinchUpdateEvent;  // the middle, and the fingers' distance as a multiple of the first
    Event<> PinchStopEvent;

    Event<Vector2, float> WheelEvent;  // point, notches away from the player

    bool IsFingerDown() const { return !fingers.empty(); }
    // Of the finger that taps or drags, whatever others rest on the interface; the pointer while none is down.
    Vector2 FingerPosition() const {
        return fingers.empty() ? Input::Current().PointerPosition() : fingers.front().position;
    }
    // Whether the player seems to look, not to play on, be it on the board or the interface: what opens by itself waits
    // for that. A finger that lies still on a button only holds the phone, but one on the board may hold a thing.
    bool IsHandAtRest() const {
        const double pause = std::min(Input::Current().SecondsSinceTouch(), clocks.real - askedAt);
        return fingers.empty() && pause > betweenTouches;
    }
    // A question calls this in each frame in which it waits for a tap: who thinks it over does not rest.
    void NoteQuestion() { askedAt = clocks.real; }
    // Whether the finger that is down means what it hit. If not, it can move the camera, but neither click nor carry.
    bool MeansWhatItHit() const { return IsFingerDown() && fingers.front().meant; }
    // See Touch::LooksAround.
    bool LooksAround() const { return IsFingerDown() && fingers.front().LooksAround(); }
    // Whether the drag that starts now is a swipe. Who takes up a thing has aimed at it, so the finger rests at first;
    // who scrolls comes down moving. A long frame can hide that rest, so it is no swipe. Nor is a quick mouse, which
    // scrolls by another button.
    bool IsSwipe() const {
        const Touch& finger = fingers.front();
        return finger.id >= 0 && clocks.real + clocks.realDelta - finger.startedAt < swipeTime;
    }

    float doubleClickDistance = 60;  // in units of the interface: the screen's shorter side has 900
    double doubleClickTime = 0.7;    // from one release to the next finger down
    double longTapDelay = 0.15;      // no progress is told before, so that a plain tap shows none
    double longTapTime = 0.6;
    double swipeTime = 0.075;   // with the frame in which the drag starts: two at 30 a second, four at 60
    double betweenTouches = 1;  // the longest pause of a hand that is busy

private:
    enum class State { Idle, Resting, Dragging, Pinching, Spent };
    struct Click {
        Touch touch;
        RealMoment at;
    };

    void Follow(const Touch& touch);
    void AddFinger(const Touch& touch);
    void RemoveFinger(const Touch& touch);
    void BeginGesture();
    void StartMotion();
    void StartPinch();
    void BreakMotion();
    void RaiseClick(const Touch& touch);
    void Update();
    Vector2 PinchCenter() const { return (fingers[0].position + fingers[1].position) / 2.f; }
    float PinchDistance() const { return std::max(1.f, glm::distance(fingers[0].position, fingers[1].position)); }

    State state = State::Idle;
    std::vector<Touch> fingers;  // that of the gesture first
    bool longTap = false;
    Vector2 correction{};
    Momentum momentum;
    float pinchStartDistance = 1;
    std::optional<Click> lastClick;
    RealMoment askedAt{-INFINITY};
    Subscriptions subscriptions;
};
