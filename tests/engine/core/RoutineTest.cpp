/*
 * Checks how routines start, wait, nest, fail and stop, and when their locals are released. A
 * routine runs in StartRoutine up to its first wait, and later frames resume it in order of start
 * within a phase. Held notes the end of a scope, which shows whether a coroutine was really
 * destroyed. Because Step clears seen first, notes made while starting are read from seen before
 * the next Step.
 */
#include "tests/engine/core/CoreTest.h"
#include "tests/fixtures/Allocations.h"

namespace {

// Tells when a routine's locals go.
struct Held {
    explicit Held(std::string name) : name(std::move(name)) {}
    ~Held() { Note(name + " released"); }
    const std::string name;
};

struct RoutineTest : CoreTest {
    struct Holder : Component {};
    Holder& owner = object.Add<Holder>();
};

Routine Count(std::string name, int frames) {
    const Held held(name);
    for (int i = 1; i <= frames; ++i) {
        co_await NextFrame();
        Note(name + std::to_string(i));
    }
}

Routine Outer(int inner) {
    const Held held("outer");
    co_await Count("inner", inner);
    Note("after");
    co_await NextFrame();
}

TEST_F(RoutineTest, StartingRunsTheFirstStepAndNestingCostsNoFrame) {
    const RoutineRef now = owner.StartRoutine(Outer(0));
    // With no frames to count, the inner routine ends inside StartRoutine and the outer one goes
    // on to its NextFrame, all before the first Step.
    EXPECT_EQ(seen, (Lines{"inner released", "after"}));
    EXPECT_TRUE(now);
    EXPECT_EQ(Step(), Lines{"outer released"});
    EXPECT_FALSE(now);

    owner.StartRoutine(Outer(1));
    // The outer routine goes on in the same frame in which the inner one ends.
    EXPECT_EQ(Step(), (Lines{"inner1", "inner released", "after"}));
}

Routine WaitFor(std::string name, std::function<bool()> condition) {
    co_await Until(std::move(condition));
    Note(name);
}

TEST_F(RoutineTest, WaitsOfAllKindsEndInOrderOfStart) {
    bool ready = false;
    // The flag is a parameter, not a capture: a coroutine copies its parameters into its own
    // frame, while captures stay in the lambda object.
    const auto setReady = [](bool* ready) -> Routine {
        co_await Seconds(0.5);
        *ready = true;
        Note("engine");
    };
    const Subscription drawn = frame.DrawEvent.Subscribe([] { Note("drawn"); });
    owner.StartRoutine(WaitFor("early", [&] { return ready; }));
    owner.StartRoutine(setReady(&ready));
    owner.StartRoutine(WaitFor("late", [&] { return ready; }));
    owner.StartRoutine(WaitOnce("game", GameSeconds(0.5)));
    // Unix time is in milliseconds, so 250 is reached by the first step of 0.25 seconds.
    owner.StartRoutine(WaitOnce("unix", At(clocks.unixTime + 250)));
    owner.StartRoutine(WaitOnce("end", EndOfFrame()));
    owner.StartRoutine(WaitOnce("next", NextFrame()));

    clocks.gameLocked = true;
    EXPECT_EQ(Step(0.25), (Lines{"unix", "next", "drawn", "end"}));
    // After 0.5 seconds "engine" sets ready. "late" is asked after it and ends in this frame, but
    // "early" was already asked and has to wait for the next.
    EXPECT_EQ(Step(0.25), (Lines{"engine", "late", "drawn"}));
    clocks.gameLocked = false;
    EXPECT_EQ(Step(0.25), (Lines{"early", "drawn"}));
    // Game time stood still for the first two steps, so its 0.5 seconds are full only after the
    // fourth.
    EXPECT_EQ(Step(0.25), (Lines{"game", "drawn"}));
}

TEST_F(RoutineTest, StoppingReleasesWhatItHolds) {
    // The nested routine goes first, as its awaiting routine still holds it.
    const Lines released{"inner released", "outer released"};
    const RoutineRef routine = owner.StartRoutine(Outer(9));
    owner.StopRoutine(routine);
    EXPECT_EQ(std::exchange(seen, {}), released);
    // A reference to a routine that has ended may be stopped again without effect.
    owner.StopRoutine(routine);

    owner.StartRoutine(Outer(9));
    object.SetActive(false);
    EXPECT_EQ(std::exchange(seen, {}), released);
    object.SetActive(true);

    owner.StartRoutine(Outer(9));
    object.Destroy();
    EXPECT_EQ(std::exchange(seen, {}), released);
    EXPECT_EQ(Step(), Lines{});
}

// The parameter lives in the coroutine's frame, so its deleter runs when that frame is destroyed.
Routine Hold(std::shared_ptr<void>) { co_await NextFrame(); }

TEST_F(RoutineTest, WhatIsReleasedMayStopAndStartRoutines) {
    RoutineRef routine;
    // A shared_ptr calls its deleter even for a null pointer. This one runs while its routine is
    // being released, so the holder's list changes in the middle of its own work.
    const auto release = [&](void*) {
        owner.StopRoutine(routine);
        owner.StartRoutine(Count("other", 1));
    };
    routine = owner.StartRoutine(Hold(std::shared_ptr<void>(nullptr, release)));
    // "other" starts during this frame, so its NextFrame ends in the following one.
    EXPECT_EQ(Step(), Lines{});
    EXPECT_EQ(Step(), (Lines{"other1", "other released"}));
}

TEST_F(RoutineTest, ARoutineMayStopItself) {
    const auto run = [](RoutineHolder* owner) -> Routine {
        const Held held("it");
        co_await NextFrame();
        // A running coroutine cannot be destroyed, so the stop takes effect at its next real wait.
        // Awaiting a nested routine that ends at once does not count as one.
        owner->StopRoutines();
        Note("runs on");
        co_await Count("nested", 0);
        Note("to its next wait");
        co_await NextFrame();
        Note("never");
    };
    const RoutineRef routine = owner.StartRoutine(run(&owner));
    EXPECT_EQ(Step(), (Lines{"runs on", "nested released", "to its next wait", "it released"}));
    EXPECT_FALSE(routine);

    // The condition is true but has stopped its own routine, so the routine must not be resumed.
    owner.StartRoutine(WaitFor("never", [&] { return owner.StopRoutines(), true; }));
    EXPECT_EQ(Step(), Lines{});
}

Routine Fail() {
    co_await NextFrame();
    throw std::runtime_error("broken");
}

Routine Await(std::string name, bool catches) {
    const Held held(name);
    try {
        co_await Fail();
    } catch (const std::exception&) {
        if (!catches) throw;
    }
    Note(name + " goes on");
}

TEST_F(RoutineTest, AFailureEndsOnlyItsRoutine) {
    owner.StartRoutine(Await("a", false));
    owner.StartRoutine(Await("b", true));
    const RoutineRef c = owner.StartRoutine(WaitFor("c", []() -> bool { throw std::runtime_error("bad condition"); }));
    owner.StartRoutine(Count("d", 1));
    // "a" rethrows and ends, "b" catches and goes on, and "d" is not touched by the failures
    // before it.
    EXPECT_EQ(Step(), (Lines{"a released", "b goes on", "b released", "d1", "d released"}));
    EXPECT_FALSE(c);
    // The failure that "b" caught is not logged.
    EXPECT_EQ(log.TakeErrors(), (Lines{"broken (in object: Holder)", "bad condition (in object: Holder)"}));
}

Routine AwaitEnd(std::string name, Completion* flight) {
    // The awaited value is true after Complete and false after Cancel or when the Completion is
    // destroyed.
    const bool completed = co_await *flight;
    Note(name + (completed ? " completed" : " cancelled"));
}

TEST_F(RoutineTest, EndingACompletionResumesInsideTheCall) {
    Completion flight, other;
    owner.StartRoutine(AwaitEnd("a", &flight));
    // The stopped routine must leave the list of waiters, or Complete would resume a destroyed
    // coroutine.
    owner.StopRoutine(owner.StartRoutine(AwaitEnd("stopped", &flight)));
    owner.StartRoutine(AwaitEnd("b", &flight));
    flight.Complete();
    // The first ending stands: "late" below still gets "completed", and without waiting.
    flight.Cancel();
    owner.StartRoutine(AwaitEnd("late", &flight));
    owner.StartRoutine(AwaitEnd("c", &other));
    other.Cancel();
    EXPECT_EQ(seen, (Lines{"a completed", "b completed", "late completed", "c cancelled"}));

    auto lost = std::make_unique<Completion>();
    owner.StartRoutine(AwaitEnd("d", lost.get()));
    // Unlike Complete and Cancel, destruction does not resume the waiter inside the call; it goes
    // on in the next frame.
    lost.reset();
    EXPECT_EQ(Step(), Lines{"d cancelled"});
}

TEST_F(RoutineTest, AnIdleFrameAllocatesNothing) {
    struct Idler : Component {
        void OnUpdate() override {}
    };
    const auto repeat = []() -> Routine {
        while (true) {
            co_await NextFrame();
            co_await Seconds(0.01);
            co_await EndOfFrame();
        }
    };
    const Subscription drawn = frame.DrawEvent.Subscribe([] {});
    for (int i = 0; i < 100; ++i) {
        object.Add<Idler>();
        owner.StartRoutine(repeat());
        owner.StartRoutine(WaitFor("never", [] { return false; }));
    }
    // Lets the lists grow to their working size, so that the measured frames find the room they
    // need. The base Step is named because CoreTest's own takes seconds and builds lists of notes.
    FrameTest::Step(9);
    EXPECT_EQ(Allocations::During([&] { FrameTest::Step(9); }).count, 0u);
}

}  // namespace
