/*
 * Checks curves on their own, then tweens and sequences that move a float or an object over
 * stepped time. The fixture's helpers build a linear tween on one shared value, a callback that
 * leaves a note, and a routine that notes whether the awaited tween arrived or was stopped. With
 * linear easing the expected values are plain fractions of the way. The notes also fix the order
 * of callbacks and awaiting routines.
 */
#include "engine/animation/Tween.h"

#include "tests/support/FrameTest.h"

namespace {

struct TweenTest : FrameTest {
    Tween To(float to, float seconds) { return Tween::Field(object, value, to, seconds).SetEase(Ease::Linear); }
    auto Note(std::string what) {
        return [this, what] { notes.push_back(what); };
    }
    // The tween is taken by value, so the suspended routine holds its own handle when the caller
    // passed a temporary.
    Routine Await(Tween tween) { notes.push_back(co_await tween ? "arrived" : "stopped"); }

    float value = 0;
    Lines notes;
    RoutineHolder routines;
};

TEST(Curve, RunsThroughItsKeys) {
    // Times outside the keys give the nearest end value, as 3 and 5 do for "1 3, 2 5". Four
    // numbers in a key are time, value, slope in and slope out: slopes 4 and -4 between two zeros
    // give 0.125 * 4 + 0.125 * 4 = 1 halfway.
    const struct {
        const char* text;
        float time, value;
    } cases[] = {
        {"OutQuad", 0.5f, 0.75f},     {"OutBack", 7, 1},           {"0 0, 2 1", 0.5f, 0.25f},
        {"1 3, 2 5", 0, 3},           {"1 3, 2 5", 9, 5},          {"0 0, 1 1, 2 1, 3 0", 1.5f, 1},
        {"0 0, 1 4 InQuad", 0.5f, 1}, {"0 0, 1 1 Step", 0.99f, 0}, {"0 0 0 4, 1 0 -4 0", 0.5f, 1},
    };
    for (const auto& [text, time, value] : cases) {
        EXPECT_NEAR(Curve(text).Evaluate(time), value, 1e-5) << text;
        EXPECT_NEAR(Curve(Curve(text).ToText()).Evaluate(time), value, 1e-5) << text;
    }
    // In turn an unknown name, a key without a value and two keys at the same time.
    for (const char* wrong : {"Wobbly", "0 0, 1", "1 0, 1 1"}) EXPECT_THROW(Curve{wrong}, DataError) << wrong;
}

TEST_F(TweenTest, ArrivesOnTimeAlsoUnderATimeLock) {
    clocks.gameLocked = true;
    const Tween tween = To(10, 0.2f).SetDelay(0.1f).OnComplete(Note("complete"));
    routines.StartRoutine(Await(tween));
    // Set after the tween was made, yet it is the start, which is read late. At 0.2 the delay has
    // taken 0.1 and half of the way from 2 to 10 is done, giving 6.
    value = 2;
    Wait(0.2);
    EXPECT_NEAR(value, 6, 1e-4);
    Wait(0.1);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(notes, (Lines{"complete", "arrived"}));
    EXPECT_FALSE(tween.IsActive());
}

TEST_F(TweenTest, PartsOfASequenceStartFromWhereTheLastEndedInEveryLoop) {
    Tween::Sequence(object).Append(To(1, 1)).AppendCallback(Note("top")).Append(To(-1, 1)).SetLoops(Tween::forever);
    for (int loop = 1; loop <= 2; ++loop) {
        Wait(0.5);
        // The second round starts from 0 again. Starting from the -1 where the first one ended
        // would give 0 here.
        EXPECT_NEAR(value, 0.5, 1e-4);
        Wait(1.25);
        EXPECT_NEAR(value, -0.5, 1e-4);
        EXPECT_EQ(notes.size(), loop);
        Wait(0.25);
    }
}

TEST_F(TweenTest, YoyoEndsWhereItBegan) {
    Tween::Sequence(object).Append(To(1, 0.2f).SetLoops(4, LoopType::Yoyo)).OnComplete(Note("complete"));
    Wait(0.35);
    // The second pass runs back from 1 and is three quarters done after 0.15 of its 0.2 seconds.
    // Four passes make an even number, so the value ends at 0.
    EXPECT_NEAR(value, 0.25, 1e-4);
    Wait(0.45);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(notes, Lines{"complete"});
}

TEST_F(TweenTest, KillingStopsOrCompletes) {
    for (const bool complete : {false, true}) {
        value = 0;
        notes.clear();
        routines.StartRoutine(Await(Tween::Sequence(object).Append(To(1, 1)).AppendCallback(Note("end"))));
        Wait(0.5);
        Tween::KillAll(object, complete);
        Wait(1);
        EXPECT_NEAR(value, complete ? 1 : 0.5, 1e-4);
        // Completing jumps to the end and still runs the callbacks on the way before the waiting
        // routine is answered. Plain killing leaves the value at 0.5 and skips them.
        EXPECT_EQ(notes, (complete ? Lines{"end", "arrived"} : Lines{"stopped"}));
    }
}

TEST_F(TweenTest, AKeptOneRunsBackAndAgain) {
    const Tween tween = To(1, 1).Keep().OnComplete(Note("complete"));
    Wait(2);
    tween.PlayBackwards();
    routines.StartRoutine(Await(tween));
    Wait(0.25);
    EXPECT_NEAR(value, 0.75, 1e-4);
    Wait(2);
    EXPECT_EQ(value, 0);
    tween.PlayForward();
    Wait(2);
    // Arriving backwards answers the waiting routine but does not call OnComplete, which runs once
    // for each forward run.
    EXPECT_EQ(notes, (Lines{"complete", "arrived", "complete"}));
}

TEST_F(TweenTest, EndsWithItsTargetAndAnswersWhoWaits) {
    routines.StartRoutine(Await(Tween::Scale(object, Vector3(2), 1).OnComplete(Note("complete"))));
    Step();
    object.Destroy();
    Wait(2);
    EXPECT_EQ(notes, Lines{"stopped"});
}

TEST_F(TweenTest, AnEmptySequenceEndsInTheNextStepAndCallbacksMayKillAndStart) {
    Tween first = Tween::Sequence(object);
    const Tween second = To(5, 0);
    // Runs while the first tween is completing, so killing it with completion must not call this
    // again. The second is killed before its turn, which keeps value at 0 instead of 5, and the
    // new tween waits for the next step.
    first.OnComplete([&] {
        first.Kill(true);
        second.Kill();
        first = To(1, 0);
    });
    EXPECT_TRUE(first.IsActive());
    Step();
    EXPECT_EQ(value, 0);
    Step();
    EXPECT_EQ(value, 1);
}

TEST_F(TweenTest, APathIsWalkedAtEvenSpeed) {
    Vector3 at{};
    // Repeated points add no length and must take no time. The path is 3 + 1 = 4 long, so half the
    // time leads to x = 2, whereas equal time for each of the six pieces would lead to 3.
    const std::vector<Vector3> points{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {3, 0, 0}, {3, 0, 0}, {3, 1, 0}, {3, 1, 0}};
    Tween::Path(object, points, 1, [&](Vector3 point) { at = point; }).SetEase(Ease::Linear);
    Wait(0.5);
    EXPECT_NEAR(at.x, 2, 1e-3);
    Wait(0.5);
    EXPECT_EQ(at, points.back());
}

}  // namespace
