/*
 * Checks the order of work inside one frame, the point where worker tasks end, and that log
 * listeners do not hear themselves. Components, frame events and routines all write to seen, which
 * Step empties before the frame and returns after it. The worker tasks share a string instead,
 * read once they have ended.
 */
#include <thread>

#include "engine/core/Task.h"
#include "tests/engine/core/CoreTest.h"

namespace {

using FrameOrderTest = CoreTest;

TEST_F(FrameOrderTest, AFrameHasItsOrder) {
    struct Labourer : Component {
        void OnFixedUpdate() override { Note("fixed"); }
        void OnUpdate() override { Note("update"), throw std::runtime_error("broken"); }
        void OnLateUpdate() override { Note("late"); }
    };
    // Subscribed in an order unlike the expected one, so the frame itself must set the order.
    const Subscription rooms[] = {
        frame.DrawEvent.Subscribe([] { Note("draw"); }),
        frame.SaveEvent.Subscribe([] { Note("save"); }),
        frame.AnimatedEvent.Subscribe([] { Note("animated"); }),
        frame.AnimationEvent.Subscribe([] { Note("animations"); }),
        frame.TweenEvent.Subscribe([] { Note("tweens"); }),
        frame.InputEvent.Subscribe([] { Note("input"); }),
    };
    struct Foreman : Labourer {};  // an inherited hook counts
    Foreman& worker = object.Add<Foreman>();
    worker.StartRoutine(WaitOnce("end of frame", EndOfFrame()));
    worker.StartRoutine(WaitOnce("routine", NextFrame()));
    EXPECT_EQ(Step(0.05), (Lines{"input", "fixed", "fixed", "update", "routine", "tweens", "animations", "animated",
                                 "late", "save", "draw", "end of frame"}));
    // The throw in OnUpdate is logged with the most derived type, and the same component still
    // gets its late update.
    EXPECT_EQ(log.TakeErrors(), Lines{"broken (in object: Foreman)"});
    EXPECT_EQ(clocks.unixTime - Frame::virtualStart, 50);
    EXPECT_LE(std::ranges::count(Step(3600), "fixed"), 5) << "a long sleep is not caught up with";
    // The long step made OnUpdate throw again, so those errors are taken out.
    log.TakeErrors();
}

TEST_F(FrameOrderTest, TasksEndWithTheNextVirtualFrameAndInTheOrderOfTheirWorker) {
    Worker worker;
    std::string order;
    const Task<int> slow = worker.Run([&] {
        // Keeps the task running long enough for the IsDone check below to see it unfinished; Step
        // then waits for it.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        LogWarning("from a worker");
        order += "slow ";
        return 7;
    });
    const Task<> failing = worker.Run([&] { order += "failing", throw std::runtime_error("held"); });
    // Its Task is discarded, so nobody can ask for the result and the error goes to the log. The
    // failure held by failing is thrown from Result() instead.
    worker.Run([] { throw std::runtime_error("dropped"); });
    EXPECT_FALSE(slow.IsDone());

    Step();
    EXPECT_TRUE(slow.IsDone() && failing.Failed());
    EXPECT_EQ(slow.Result(), 7);
    EXPECT_THROW(failing.Result(), std::runtime_error);
    EXPECT_EQ(order, "slow failing");
    EXPECT_EQ(log.TakeWarnings(), Lines{"from a worker"});
    EXPECT_EQ(log.TakeErrors(), Lines{"dropped"});
}

TEST_F(FrameOrderTest, WhatAListenerOfTheLogLogsIsNotToldToItAgain) {
    const Subscription listener = LogEvent().Subscribe([](LogType, std::string_view text) {
        Note(std::string(text));
        // Without protection against re-entry this would call the listener again without end.
        LogError("cannot keep it");
    });
    LogInfo("once");
    EXPECT_EQ(seen, Lines{"once"});
    EXPECT_EQ(log.TakeErrors(), Lines{"cannot keep it"});
}

}  // namespace
