#pragma once

#include "engine/input/Input.h"
#include "tests/support/FrameTest.h"

// A bare frame with a finger. The screen has 1600 x 900 pixels, counted from the lower left.
struct TouchTest : FrameTest {
    // As soon as a person has seen what is there.
    void Press(Vector2 point, int finger = 0) {
        for (int frame = 0; finger == 0 && frame < 60 && !input.HasSeen(point); ++frame) Step();
        input.Press(finger, point), Step();
    }
    void Move(Vector2 point, int finger = 0) { input.Move(finger, point), Step(); }
    void Release(Vector2 point, int finger = 0) { input.Release(finger, point), Step(); }
    void Tap(Vector2 point) { Press(point), Release(point); }
    void Hit(Key key) { input.PressKey(key), input.ReleaseKey(key), Step(); }

    // In ten frames; the finger stays down.
    void Pull(Vector2 from, Vector2 to) {
        Press(from);
        for (int step = 1; step <= 10; ++step) Move(Lerp(from, to, step / 10.f));
    }
    void Swipe(Vector2 from, Vector2 to) { Pull(from, to), Release(to); }
    void Drag(Vector2 from, Vector2 to) { Pull(from, to), Wait(0.4), Release(to); }

    Lines Heard() { return std::exchange(heard, {}); }
    // Writes the event into `heard` with its arguments:  Hear(slider.ValueChangedEvent, "value {}")
    template <class... Args>
    void Hear(Event<Args...>& event, std::string format) {
        subscriptions += event.Subscribe([this, format](const auto&... args) {
            heard.push_back(fmt::format(fmt::runtime(format), Shown(args)...));
        });
    }

    static std::string Shown(Vector2 point) { return fmt::format("{:.0f},{:.0f}", point.x, point.y); }
    static auto Shown(const auto& value) { return value; }

    Input& input = Input::Current();
    Lines heard;
    Subscriptions subscriptions;
};
