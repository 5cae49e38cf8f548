#include "app/TimeSyncManager.h"

#include "tests/support/ServerTest.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

struct TimeSyncTest : ServerTest {
    static constexpr std::int64_t serverTime = 1'900'000'000'000;

    TimeSyncTest() {
        backend.Behave({.time = serverTime});
        Start<App::TimeSyncManager>();
        Settle();
        TakeHeard();
        subscriptions +=
            Clock().ActiveChangeEvent.Subscribe([this](bool on) { heard.push_back(on ? "active" : "inactive"); });
    }

    App::IServerTimeProvider& Clock() { return Get<App::TimeSyncManager>().Provider(); }
    void Use(const void* user, bool value) { Get<App::TimeSyncManager>().SetEnabled(user, value); }
};

TEST_F(TimeSyncTest, RunsOnRealTimeForAsLongAsAnyoneUsesIt) {
    Wait(6);
    EXPECT_THAT(backend.Requests("/time"), IsEmpty());
    Use(this, true);
    Use(&heard, true);
    Step(2);
    EXPECT_EQ(Clock().Time().value, serverTime);

    Use(this, false);
    clocks.unixTime = clocks.unixTime + 1'000'000;
    clocks.timeScale = 3;
    Wait(4);
    EXPECT_EQ(Clock().Time().value, serverTime + 4000);
    Use(&heard, false);
    Wait(6);
    EXPECT_EQ(Clock().Time().value, serverTime + 4000);
    EXPECT_THAT(TakeHeard(), ElementsAre("inactive"));
}

TEST_F(TimeSyncTest, AsksEveryHalfMinute) {
    Use(this, true);
    Wait(29);
    EXPECT_THAT(backend.Requests("/time"), SizeIs(1));
    Wait(2);
    EXPECT_THAT(backend.Requests("/time"), SizeIs(2));
}

TEST_F(TimeSyncTest, TheThirdFailureInARowEndsTheTrustAndASuccessRestoresIt) {
    backend.Behave({.body = "{}"});
    Use(this, true);
    Wait(4);
    backend.Behave({.body = R"({"timestamp":9223372036854775807})"});
    Wait(5);
    EXPECT_THAT(TakeHeard(), IsEmpty());
    backend.Behave({.time = 1'262'304'000'000});  // in 2010
    Wait(2);
    EXPECT_THAT(TakeHeard(), ElementsAre("inactive"));

    backend.Behave({});
    Wait(33);
    EXPECT_THAT(TakeHeard(), ElementsAre("active"));
    EXPECT_THAT(backend.Requests("/time"), SizeIs(4));
    Wait(2);
    EXPECT_THAT(backend.Requests("/time"), SizeIs(5));
}

TEST_F(TimeSyncTest, WhatItMissedOfflineFollowsAsSoonAsThereIsAConnection) {
    process.Stop();
    CheckConnection();
    Use(this, true);
    Wait(1);
    EXPECT_FALSE(Clock().IsKnown());
    process.Start();
    CheckConnection();
    EXPECT_TRUE(Clock().IsKnown());
}

TEST_F(TimeSyncTest, AfterASleepTheFirstFailureEndsTheTrust) {
    Use(this, true);
    Settle();
    frame->PauseEvent.Raise(true);
    process.Stop();
    frame->PauseEvent.Raise(false);
    EXPECT_TRUE(Clock().IsActive());
    Wait(12);
    EXPECT_FALSE(Clock().IsActive());
}

TEST_F(TimeSyncTest, ANetworkThatWakesUpAfterTheGameCostsNoTrust) {
    Use(this, true);
    Settle();
    frame->PauseEvent.Raise(true);
    process.Stop();
    frame->PauseEvent.Raise(false);
    Wait(4);
    process.Start();
    EXPECT_FALSE(Clock().IsUpToDate());
    Wait(2);
    EXPECT_TRUE(Clock().IsUpToDate());
    EXPECT_THAT(TakeHeard(), ElementsAre("offline", "online"));
}

}  // namespace
