/*
 * Taps two board pieces while moving a fake millisecond clock, and checks how many taps the
 * tracker reports for a span given in seconds.
 */
#include "game/stage/ActivityTrackerController.h"

#include "tests/game/land/storage/StorageTest.h"

using namespace Game;

namespace {

using ActivityTrackerControllerTest = StorageTest;

TEST_F(ActivityTrackerControllerTest, CountsTheTapsOfAWindowButNoneOlderThanTenMinutes) {
    AddChest("chest", "a", 2);
    catalogue["c"].healSource = 1;
    board.Start("chest c . . .");
    ActivityTrackerController& tracker = *board.Manager().Get<ActivityTrackerController>();

    Click("chest");
    EXPECT_FALSE(tracker.CanTrackPastTime(30));
    clocks.unixTime += 30'000;
    Click("c");
    EXPECT_TRUE(tracker.CanTrackPastTime(30));
    EXPECT_EQ(tracker.GetActivitiesCountPastTime(30), 2);
    // The chest was tapped exactly 30 seconds ago, so a span of 30 still includes it and 29 does
    // not.
    EXPECT_EQ(tracker.GetActivitiesCountPastTime(29), 1);

    clocks.unixTime += 590'000;
    // The taps are now 620 and 590 seconds old.
    EXPECT_EQ(tracker.GetActivitiesCountPastTime(1200), 1);

    // The clock was an hour ahead, and is set right.
    clocks.unixTime += -3'600'000;
    EXPECT_FALSE(tracker.CanTrackPastTime(30));
    EXPECT_EQ(tracker.GetActivitiesCountPastTime(30), 0);
    clocks.unixTime += 30'000;
    EXPECT_TRUE(tracker.CanTrackPastTime(30));
}

}  // namespace
