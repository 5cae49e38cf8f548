#include "engine/input/Input.h"

#include <SDL2/SDL_events.h>

#include "engine/core/Frame.h"
#include "engine/input/WindowEvents.h"
#include "engine/render/Screen.h"

Input::Input(Frame& frame) {
    subscriptions += frame.InputEvent.Subscribe([this] { DeliverQueue(); });
    subscriptions += Screen::Current().WindowEvent.Subscribe([this](const SDL_Event& event) {
        // What is released over another window is never reported.
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) LetGo();
        else HandleWindowEvent(*this, event);
    });
    subscriptions += frame.FocusEvent.Subscribe([this](bool focused) {
        if (!focused) LetGo();
    });
    subscriptions += Screen::Current().ResizedEvent.Subscribe([this] { LetGo(); });
}

Input& Input::Current() { return Frame::Current().Room<Input>(); }

bool Input::TakeKey(Key key) {
    const bool taken = WentDown(key);
    wentDown.reset(static_cast<int>(key));
    return taken;
}

Vector2 Input::Axes() const {
    const auto either = [this](Key arrow, Key letter) { return IsHeld(arrow) || IsHeld(letter) ? 1.f : 0.f; };
    return {either(Key::Right, Key::D) - either(Key::Left, Key::A),
            either(Key::Up, Key::W) - either(Key::Down, Key::S)};
}

void Input::SetTyping(bool value) {
    if (std::exchange(typing, value) != value) held.reset();
}

void Input::Press(int id, Vector2 position) { queue.push_back(Touch{id, TouchPhase::Began, position}); }
void Input::Move(int id, Vector2 position) { queue.push_back(Touch{id, TouchPhase::Moved, position}); }
void Input::Release(int id, Vector2 position) { queue.push_back(Touch{id, TouchPhase::Ended, position}); }
void Input::TurnWheel(float notches) { queue.push_back(Wheel{notches}); }
void Input::PressKey(Key key) { queue.push_back(KeyChange{key, true}); }
void Input::ReleaseKey(Key key) { queue.push_back(KeyChange{key, false}); }
void Input::Type(std::string text) { queue.push_back(std::move(text)); }

void Input::DeliverQueue() {
    wentDown.reset();
    // Handlers may add to the queue or empty it.
    for (std::size_t i = 0; i < queue.size(); ++i) {
        const Report report = std::move(queue[i]);
        Guard([&] { std::visit([this](const auto& what) { Deliver(what); }, report); });
    }
    queue.clear();
    DeliveredEvent.Raise();
}

void Input::Deliver(const Touch& report) {
    constexpr double longestTap = 0.25;  // seconds
    if (touches.empty() || touches.front().id == report.id) pointer = report.position;
    const auto known = std::ranges::find(touches, report.id, &Touch::id);
    if (known == touches.end()) {
        if (report.phase != TouchPhase::Began) return;
        // Only one button of the mouse counts at a time, and the left one goes before the others.
        if (report.LooksAround() && std::ranges::count(touches, Touch::leftButton, &Touch::id) > 0) return;
        if (report.id == Touch::leftButton) Deliver(Touch{Touch::otherButton, TouchPhase::Ended, report.position});
        NoteIfBusy(touches.emplace_back(Aimed(report)));
        const Touch touch = touches.back();
        if (overlay && !touch.LooksAround()) overlay->BeginTouch(touch);
        if (!touch.hit.onOverlay) BoardTouchEvent.Raise(touch);
        return;
    }
    if (report.phase == TouchPhase::Began) return;
    known->phase = report.phase;
    known->position = report.position;
    known->drags |= known->HasMoved();
    NoteIfBusy(*known);
    if (known->HasMoved()) PinchIfTwo(*known);
    // Fingers that rest beside another one hold the phone, or were to pinch.
    if (known->phase != TouchPhase::Moved && touches.size() > 1)
        for (Touch& finger : touches) finger.meant &= clocks.real - finger.startedAt < longestTap;
    const Touch touch = *known;
    if (touch.phase != TouchPhase::Moved) {
        touches.erase(known);
        if (!touch.LooksAround()) sight.NoteEnd(touch);
    }
    PassOn(touch);
}

// A second finger joins the drag of the first, even over a button: a pinch must not buy anything.
Touch Input::Aimed(Touch touch) {
    touch.start = touch.position;
    touch.startedAt = clocks.real;
    touch.hit = Look(touch.position);
    const bool joins = touch.hit.onOverlay && std::ranges::any_of(touches, [](const Touch& other) {
                           return !other.hit.onOverlay && other.drags;
                       });
    const Sight::Look look = [this](Vector2 point) { return Look(point); };
    const bool looksPastSign = touch.LooksAround() && touch.hit.layer < INT_MAX;  // which hangs over the board
    if (joins || looksPastSign || (!clocks.gameLocked && sight.HitsNewCover(touch, look)))
        touch.hit = LookAtBoard(touch.position);
    touch.meant = !joins && !touch.LooksAround() && sight.IsMeant(touch, look);
    return touch;
}

// Two fingers that came down together pinch as soon as one of them moves. One that has hit a button lets go of it.
void Input::PinchIfTwo(Touch& moving) {
    constexpr double slowestPinch = 0.2;  // seconds between its fingers
    const auto pinches = [&](const Touch& other) {
        return other.hit.onOverlay != moving.hit.onOverlay &&
               std::abs(other.startedAt - moving.startedAt) < slowestPinch;
    };
    const auto other = std::ranges::find_if(touches, pinches);
    if (other == touches.end()) return;
    Touch& finger = moving.hit.onOverlay ? moving : *other;
    Touch report = finger;
    report.phase = TouchPhase::Cancelled;
    overlay->FollowTouch(report);
    report.hit = finger.hit = LookAtBoard(finger.start);
    report.meant = finger.meant = false;
    report.phase = TouchPhase::Began;
    BoardTouchEvent.Raise(report);
}

void Input::PassOn(const Touch& touch) {
    if (!touch.hit.onOverlay) BoardTouchEvent.Raise(touch);
    else if (overlay) overlay->FollowTouch(touch);
}

void Input::NoteIfBusy(Touch& finger) {
    if (finger.phase == TouchPhase::Moved && !finger.HasMovedFrom(finger.restsAt)) return;
    finger.restsAt = finger.position;
    touchedAt = clocks.real;
}

Seen Input::Look(Vector2 point) {
    const std::optional<Seen> onOverlay = overlay ? overlay->Look(point) : std::nullopt;
    const Seen onBoard = LookAtBoard(point);
    return onOverlay && onOverlay->layer >= onBoard.layer ? *onOverlay : onBoard;
}

Seen Input::LookAtBoard(Vector2 point) {
    Seen seen{.layer = 0};
    BoardLookEvent.Raise(point, seen);
    return seen;
}

void Input::Deliver(Wheel wheel) {
    if (!overlay || !overlay->TakeWheel(pointer, wheel.notches)) BoardWheelEvent.Raise(pointer, wheel.notches);
}

void Input::Deliver(KeyChange change) {
    if (change.key == Key::Control) controlHeld = change.down;
    if (typing) {
        if (change.down) TypingKeyEvent.Raise(change.key, controlHeld);
        return;
    }
    const int key = static_cast<int>(change.key);
    if (change.down && !held[key]) wentDown[key] = true;
    held[key] = change.down;
}

void Input::Deliver(const std::string& text) {
    if (typing) TextEvent.Raise(text);
}

void Input::LetGo() {
    queue.clear();
    held.reset();
    controlHeld = false;
    for (Touch& touch : std::exchange(touches, {})) {
        touch.phase = TouchPhase::Cancelled;
        NoteIfBusy(touch);
        PassOn(touch);
    }
}
