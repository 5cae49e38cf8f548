/*
 * Starts the game's coroutines on a holder and steps time by hand to see when they end, with and
 * without a time lock. A RoutineRef turns false once its routine is over, which is how the tests
 * tell.
 */
#include "game/core/GameYield.h"

#include "tests/support/BoardTest.h"

using namespace Game;

namespace {

struct GameYieldTest : BoardTest {
    RoutineHolder holder;
};

TEST_F(GameYieldTest, SecondsTickOnButDoNotPassInAPause) {
    int ticks = 0;
    // A wait of zero seconds, like one whose condition holds from the start, is over before
    // StartRoutine returns.
    EXPECT_FALSE(holder.StartRoutine(GameYield::WaitFor(0, [&] { ++ticks; })));
    EXPECT_FALSE(holder.StartRoutine(GameYield::WaitFor(5, [&] { ++ticks; }, [] { return true; })));
    const RoutineRef waiting = holder.StartRoutine(GameYield::WaitFor(1, [&] { ++ticks; }));

    Contribution pause = App::GameTime::HoldTimeLock(this);
    // These 5 seconds pass under the lock and do not count. The wait of 1 second needs both half
    // seconds that follow.
    frame.Step(5);
    pause.End();
    frame.Step(0.5);
    EXPECT_TRUE(waiting);
    frame.Step(0.5);
    EXPECT_FALSE(waiting);
    EXPECT_EQ(ticks, 3);
}

TEST_F(GameYieldTest, AWalkEndsOnItsTargetOrWithItsEntity) {
    board.Start("bird a c");
    GameEntity& bird = board.First("bird");
    bird.isometric->SetAltitude(2);
    // The way to (3, 4) is 5 long, so at speed 5 it takes one second and y is 2 at half time. The
    // target's height 9 is ignored in favour of the altitude 2.
    const RoutineRef walk = holder.StartRoutine(EntityYield::Move(&bird, {3, 4, 9}, 5, true));
    const RoutineRef endless =
        holder.StartRoutine(EntityYield::MoveWhile(&board.First("a"), {0, 2}, true, [](GameEntity&) { return true; }));
    const RoutineRef slowest = holder.StartRoutine(EntityYield::Move(&board.First("c"), {3, 4, 0}, 0, true));

    Wait(0.5);
    EXPECT_NEAR(bird.Position().y, 2, 0.1);
    EXPECT_NEAR(board.First("a").Position().y, 1, 0.1);
    // The condition of this walk is always true, so removing its entity is what ends it.
    board.First("a").Remove();
    Wait(0.6);
    EXPECT_LT(glm::distance(bird.Position(), Vector3(3, 4, 2)), 1e-5f);
    EXPECT_FALSE(walk || endless || slowest);
}

TEST_F(GameYieldTest, ATimerTicksInAPauseUntilItIsStopped) {
    const Contribution pause = App::GameTime::HoldTimeLock(this);
    CoroutineTimer timer(holder, 1);
    int ticks = 0;
    const Subscription counts = timer.UpdateEvent.Subscribe([&] { ++ticks; });
    timer.Subscribe();
    Wait(2.5);
    timer.Unsubscribe();
    // A timer still running would go on counting here.
    Wait(2);
    EXPECT_EQ(ticks, 4);
}

}  // namespace
