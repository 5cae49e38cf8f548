#include <SDL2/SDL_events.h>

#include "engine/input/TouchCamera.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "tests/support/TouchTest.h"

using testing::ElementsAre;

namespace {

struct Gestures : TouchTest {
    Gestures() {
        Hear(gestures.FingerDownEvent, "down {}");
        Hear(gestures.ClickEvent, "click double={1} long={2}");
        Hear(gestures.FingerUpEvent, "up");
        Hear(gestures.DragStartEvent, "drag {} long={}");
        Hear(gestures.DragStopEvent, "stop {} at {}");
        Hear(gestures.DragBreakEvent, "break");
        Hear(gestures.PinchStartEvent, "pinch {}");
        Hear(gestures.PinchStopEvent, "unpinch");
    }

    TouchInput& gestures = TouchInput::Current();
};

TEST_F(Gestures, AClickComesBeforeTheFingerUpEvenWithinOneFrame) {
    input.Press(0, {100, 100});
    input.Release(0, {108, 100});
    Step();
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "click double=false long=false", "up"));
}

TEST_F(Gestures, ADoubleClickIsQuickAndNearAndUsesUpBothClicks) {
    const struct {
        double pause;
        float x;
        bool isDouble;
    } taps[] = {{0, 100, false},   {0.1, 120, true},  {0.1, 120, false},
                {0.8, 120, false}, {0.1, 400, false}, {0.6, 400, true}};
    for (const auto& [pause, x, isDouble] : taps) {
        Wait(pause);
        Tap({x, 100});
        EXPECT_EQ(Heard()[1], fmt::format("click double={} long=false", isDouble)) << pause << " " << x;
    }
}

TEST_F(Gestures, ALongTapReachesOneOnceAndMarksTheClickOrDrag) {
    std::vector<float> progress;
    subscriptions += gestures.LongTapProgressEvent.Subscribe([&](float share) { progress.push_back(share); });
    Tap({100, 100});
    EXPECT_TRUE(progress.empty());
    Press({100, 100}), Wait(1), Release({100, 100});
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_GT(progress.size(), 10);
    EXPECT_EQ(std::ranges::count(progress, 1.f), 1);
    EXPECT_EQ(Heard()[4], "click double=false long=true");

    Press({100, 100}), Wait(1), Move({200, 100});
    EXPECT_EQ(Heard().back(), "drag 100,100 long=true");
}

TEST_F(Gestures, ADragStartsWhereTheFingerWentDownAndIsNoClick) {
    Pull({100, 100}, {300, 100});
    Wait(0.5);
    Hear(gestures.DragUpdateEvent, "update {} {} {}");
    Release({300, 100});
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "drag 100,100 long=false", "update 100,100 300,100 40,0",
                                     "stop 300,100 at 0,0", "up"));
}

TEST_F(Gestures, AHandThatTouchesTheInterfaceIsBusyTooUntilItOnlyHoldsThePhone) {
    struct Interface final : TouchOverlay {
        std::optional<Seen> Look(Vector2 point) override {
            return point.x < 50 ? std::optional(Seen{.onOverlay = true}) : std::nullopt;
        }
        void BeginTouch(const Touch&) override {}
        void FollowTouch(const Touch&) override {}
        bool TakeWheel(Vector2, float) override { return false; }
    } interface;
    input.overlay = &interface;
    for (const float x : {10, 100}) {
        Wait(2);
        EXPECT_TRUE(gestures.IsHandAtRest());
        input.Press(0, {x, 100});
        input.Release(0, {x, 100});
        Wait(0.8);
        EXPECT_FALSE(gestures.IsHandAtRest()) << x << ", also where the tap falls within one frame";
    }

    Wait(2);
    for (const float x : {10, 100}) {
        Press({x, 100}), Wait(0.8);
        EXPECT_FALSE(gestures.IsHandAtRest()) << x;
        for (const int slip : {0, 40}) {
            Move({x + slip, 100});
            Wait(1.2);
            Move({x + slip + 5, 100});
            EXPECT_EQ(gestures.IsHandAtRest(), x < 50) << "a thumb on a button trembles, one on the board holds";
        }
        Move({x + 100, 100});
        EXPECT_FALSE(gestures.IsHandAtRest()) << x << ": that was a drag";
        Release({x + 100, 100});
        Wait(2);
    }

    Press({10, 100}), Press({40, 700}, 1);
    Wait(1.2);
    for (const int slip : {5, 0}) {
        Move({10 + slip, 100}), Move({40 - slip, 700}, 1);
        EXPECT_TRUE(gestures.IsHandAtRest()) << "two thumbs on buttons tremble, each in its place";
    }
    input.overlay = nullptr;
}

TEST_F(Gestures, ASecondFingerTurnsADragIntoAPinchAndTheLastOneEndsIt) {
    Pull({100, 100}, {200, 100});
    Press({400, 100}, 1);
    Release({200, 100});
    Move({700, 100}, 1);
    Release({700, 100}, 1);
    EXPECT_THAT(Heard(),
                ElementsAre("down 100,100", "drag 100,100 long=false", "break", "pinch 300,100", "unpinch", "up"));
}

TEST_F(Gestures, TwoThumbsThatOverlapForAMomentTapEachForItself) {
    const Vector2 left{100, 100}, right{700, 100};
    for (const bool inTurn : {true, false}) {
        Press(left), Press(right, 1);
        if (inTurn) Release(left), Release(right, 1);
        else Release(right, 1), Release(left);
        EXPECT_EQ(std::ranges::count(Heard(), "click double=false long=false"), 2) << inTurn;
        Wait(1);
    }
}

TEST_F(Gestures, FingersThatHoldThePhoneTapNothingAndLetOthersTap) {
    const auto clicks = [this] {
        return std::ranges::count_if(Heard(), [](const std::string& line) { return line.starts_with("click"); });
    };
    Press({5, 400}), Wait(1);
    Press({400, 400}, 1), Release({400, 400}, 1);
    EXPECT_EQ(clicks(), 1);
    Release({5, 400});
    EXPECT_EQ(clicks(), 0);

    Press({300, 400}), Press({500, 400}, 1), Wait(1), Release({300, 400}), Release({500, 400}, 1);
    EXPECT_EQ(clicks(), 0) << "that was to be a pinch";
}

TEST_F(Gestures, APressIsMeasuredByItsTimeAndNotByFrames) {
    input.Press(0, {100, 100});
    frame.Step(0.125);
    input.Release(0, {100, 100});
    frame.Step(0.7);
    EXPECT_EQ(Heard()[1], "click double=false long=true");
}

TEST_F(Gestures, ALostFocusEndsTouchesWithoutAClickAndLetsKeysGo) {
    input.PressKey(Key::Left);
    Press({100, 100});
    EXPECT_EQ(input.Axes(), Vector2(-1, 0));
    frame.FocusEvent.Raise(false);
    Release({100, 100});
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "up"));
    EXPECT_EQ(input.Axes(), Vector2());
    EXPECT_FALSE(input.IsPointerHeld());
}

TEST_F(Gestures, KeysAreLetGoWhenAnotherWindowOrATextFieldTakesTheKeyboard) {
    const SDL_Event focusLost{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
    for (const bool types : {false, true}) {
        input.PressKey(Key::Left);
        Step();
        ASSERT_TRUE(input.IsHeld(Key::Left));
        if (types) input.SetTyping(true);
        else Screen::Current().WindowEvent.Raise(focusLost);
        Step();
        EXPECT_FALSE(input.IsHeld(Key::Left));
    }
}

TEST_F(Gestures, TheWindowsFingersAreNotCountedAgainAsTheMouse) {
    const auto send = [](SDL_Event event) { Screen::Current().WindowEvent.Raise(event); };
    send({.button = {.type = SDL_MOUSEBUTTONDOWN, .which = SDL_TOUCH_MOUSEID, .button = SDL_BUTTON_LEFT}});
    send({.tfinger = {.type = SDL_FINGERDOWN, .x = 0.25f, .y = 0.1f}});
    send({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_AC_BACK}}});
    Step();
    EXPECT_THAT(Heard(), ElementsAre("down 400,810"));
    EXPECT_TRUE(input.WentDown(Key::Escape));

    send({.key = {.type = SDL_KEYDOWN, .repeat = 1, .keysym = {.sym = SDLK_ESCAPE}}});
    Step();
    EXPECT_FALSE(input.WentDown(Key::Escape));
}

TEST_F(Gestures, OnlyOneButtonOfTheMouseCountsAtATimeAndOnlyTheLeftOneClicks) {
    const auto send = [this](std::uint32_t type, std::uint8_t button, int x) {
        Screen::Current().WindowEvent.Raise({.button = {.type = type, .button = button, .x = x, .y = 800}});
        Step();
    };
    const auto isStop = testing::StartsWith("stop 300,100");
    send(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 100);
    send(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 100);
    send(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, 100);
    send(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 300);
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "drag 100,100 long=false", isStop, "up"));

    // Who has looked around clicks before the other button is up.
    send(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 100);
    send(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 300);
    send(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, 300);
    send(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 300);
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "drag 100,100 long=false", isStop, "up", "down 300,100",
                                     "click double=false long=false", "up"));

    send(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 100);
    send(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, 100);
    EXPECT_THAT(Heard(), ElementsAre("down 100,100", "up"));
}

// A world unit is 100 pixels.
struct TouchCameraTest : TouchTest {
    TouchCameraTest() { camera.orthographicSize = 4.5f; }

    Camera& camera = object.Add<Camera>();
    TouchCamera& touch = object.Add<TouchCamera>();
};

TEST_F(TouchCameraTest, TheGroundSticksToTheFingerAndGlidesOnUntilItIsCaught) {
    Pull({800, 450}, {1000, 550});
    EXPECT_TRUE(touch.IsDragging());
    EXPECT_NEAR(object.Position().x, -2, 1e-3);
    EXPECT_NEAR(object.Position().y, -1, 1e-3);
    Release({1000, 550});
    Wait(0.2);
    EXPECT_LT(object.Position().x, -2.5);

    Press({800, 450});
    const Vector3 caught = object.Position();
    Wait(0.2);
    EXPECT_EQ(object.Position(), caught);
}

TEST_F(TouchCameraTest, WhoeverTakesADragKeepsTheCameraStillForThatDragOnly) {
    Subscription taking = TouchInput::Current().DragStartEvent.Subscribe([&](Vector2, bool) { touch.AbortDrag(); });
    Swipe({800, 450}, {1000, 450});
    Wait(0.2);
    EXPECT_EQ(object.Position(), Vector3());

    taking.End();
    touch.AbortDrag();
    Drag({800, 450}, {1000, 450});
    EXPECT_NEAR(object.Position().x, -2, 1e-3);
}

TEST_F(TouchCameraTest, PinchAndWheelZoomAroundTheirPointWithinTheLimits) {
    const Vector2 point{1200, 600}, held = camera.ScreenToWorld(point), reach{100, 0};
    Press(point - reach), Press(point + reach, 1);
    Move(point - reach * 1.25f), Move(point + reach * 1.25f, 1);
    EXPECT_TRUE(touch.IsPinching());
    EXPECT_FLOAT_EQ(touch.Zoom(), 3.6f);
    Release(point - reach * 1.25f), Release(point + reach * 1.25f, 1);

    Move(point);
    input.TurnWheel(-50);
    Wait(1);
    EXPECT_EQ(touch.Zoom(), touch.maxZoom);
    EXPECT_LT(glm::distance(camera.ScreenToWorld(point), held), 1e-3);
}

TEST_F(TouchCameraTest, ItsLocksStopDragPinchAndWheel) {
    touch.movementLocked = touch.pinchLocked = true;
    Swipe({800, 450}, {1000, 450});
    Press({700, 450}), Press({900, 450}, 1), Move({1200, 450}, 1);
    input.TurnWheel(2);
    Wait(0.5);
    EXPECT_EQ(object.Position(), Vector3());
    EXPECT_EQ(touch.Zoom(), 4.5f);
}

TEST_F(TouchCameraTest, TheViewStaysInsideTheBoundaryOrIsCentredOnIt) {
    touch.boundaryMin = {-10, 0};
    touch.boundaryMax = {10, 4};
    touch.overDragMargin = 1;
    Wait(0.1);
    EXPECT_NEAR(object.Position().y, 2, 1e-3);
    Pull({100, 450}, {1500, 450});
    EXPECT_NEAR(camera.View().min.x, -10, 1e-3);
    EXPECT_NEAR(object.Position().y, 2, 1e-3);
    Release({1500, 450});
    Wait(3);
    EXPECT_NEAR(camera.View().min.x, -9, 1e-2);
}

TEST_F(TouchCameraTest, LandThatIsAllInViewGivesWayALittleUnderAFingerAndSpringsBack) {
    touch.boundaryMin = {-10, 0};
    touch.boundaryMax = {10, 4};
    Wait(0.1);
    Pull({800, 300}, {800, 600});
    EXPECT_GT(std::abs(object.Position().y - 2), 0.1f);
    EXPECT_LT(std::abs(object.Position().y - 2), 0.5f);
    Release({800, 600});
    Wait(1);
    EXPECT_NEAR(object.Position().y, 2, 1e-3);
}

TEST_F(TouchCameraTest, OnlyLandThatReallyRunsIsStoppedByATouchInsteadOfTappedOn) {
    for (const bool isAllInView : {false, true}) {
        touch.boundaryMin = isAllInView ? Vector2(-8, -4.5f) : Vector2(-100);
        touch.boundaryMax = -touch.boundaryMin;
        Swipe({100, 100}, {1500, 800});
        Wait(0.2);
        input.Press(0, {800, 450}), Step();
        EXPECT_EQ(TouchInput::Current().MeansWhatItHit(), isAllInView);
        Release({800, 450});
        Wait(2);
    }
}

}  // namespace
