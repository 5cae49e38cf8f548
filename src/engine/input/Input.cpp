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
    if (touches.empty() || touches.front().id == report.id) pointer = report.position;
    const auto known = std::ranges::find(touches, report.id, &Touch::id);
    if (known == touches.end()) {
        if (report.phase == TouchPhase::Began) Begin(report);
        return;
    }
    if (report.phase == TouchPhase::Began) return;
    known->phase = report.phase;
    known->position = report.position;
    const HeldTouch touch = *known;
    if (touch.phase != TouchPhase::Moved) touches.erase(known);
    PassOn(touch);
}

void Input::Begin(const Touch& report) {
    HeldTouch touch{report};
    touch.start = touch.position;
    // A second finger joins the gesture of the first, even over a button: a pinch must not buy anything.
    const bool joinsBoard = std::ranges::any_of(touches, [](const HeldTouch& other) { return !other.onOverlay; });
    touch.onOverlay = !joinsBoard && overlay && overlay->TakeTouch(touch);
    touches.push_back(touch);
    if (!touch.onOverlay) BoardTouchEvent.Raise(touch);
}

void Input::PassOn(const HeldTouch& touch) {
    if (!touch.onOverlay) BoardTouchEvent.Raise(touch);
    else if (overlay) overlay->FollowTouch(touch);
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
    for (HeldTouch& touch : std::exchange(touches, {})) {
        touch.phase = TouchPhase::Cancelled;
        PassOn(touch);
    }
}
