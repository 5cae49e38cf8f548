#include "framework/utils/Futures.h"

#include <gtest/gtest.h>

using namespace Orvalib;

TEST(Future, CallsEachCallbackOnceWhetherItCameBeforeOrAfter) {
    Future future;
    std::string calls;
    const Subscription early = future.Then([&] { calls += 'e'; });
    future.Then([&] { calls += 'x'; }).End();
    future.Resolve();
    future.Resolve();
    const Subscription late = future.Then([&] { calls += 'l'; });
    EXPECT_EQ(calls, "el");

    future.Clear();
    const Subscription again = future.Then([&] { calls += 'a'; });
    future.Resolve();
    EXPECT_EQ(calls, "ela");
}

TEST(Future, ACompositeCompletesAfterAllOfItsOwn) {
    EXPECT_TRUE(CompositeFuture({}).IsDone());

    Future first, last;
    SuccessFuture middle;
    CompositeFuture all({&first, nullptr, &middle, &last}), cleared({&first});
    cleared.Clear();
    last.Resolve();
    EXPECT_FALSE(all.IsDone());
    first.Resolve();
    EXPECT_TRUE(all.IsDone());
    EXPECT_FALSE(cleared.IsDone());
}
