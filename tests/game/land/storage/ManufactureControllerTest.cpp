/*
 * Lets a hive fill while time passes on the board, between save and load, or inside an orb, and
 * counts the packs it holds. The hive makes one pack in 60 seconds and has room for three. Pass
 * moves the time of a running board, Reload saves and loads it with a jump of the clock in
 * milliseconds, and the two add up to the time that the hive has to make up.
 */
#include "game/land/storage/ManufactureController.h"

#include "game/core/EntityCreator.h"
#include "tests/game/land/storage/StorageTest.h"

using namespace Game;

namespace {

struct Manufactures : StorageTest {
    int Made() const { return Inside("hive").Amount(); }
    ManufactureController& Controller() const { return *board.Manager().Get<ManufactureController>(); }

    ManufactureProperties& work = AddHive();
};

TEST_F(Manufactures, MakeUpWholeIntervalsOfTheTimeAwayAsFarAsThereIsRoom) {
    // 30 seconds pass before the save, so 25 away make 55 and give nothing, 35 make 65 and give
    // one, 140 make 170 and give two. A week still gives three, and a clock set back gives none.
    const struct {
        std::int64_t secondsAway;
        int made;
    } cases[] = {{25, 0}, {35, 1}, {140, 2}, {155, 3}, {7 * 24 * 3600, 3}, {-3600, 0}};
    for (const auto [secondsAway, made] : cases) {
        board.Start("hive");
        Pass(30);
        board.Reload(secondsAway * 1000);
        EXPECT_EQ(Made(), made) << secondsAway;
    }
}

TEST_F(Manufactures, GoOnWhenAClockThatWasAheadIsSetRight) {
    board.Start("hive");
    board.Reload(-3'600'000);
    Pass(61);
    EXPECT_EQ(Made(), 1);
    Pass(-3600);
    Pass(61);
    EXPECT_EQ(Made(), 2);
}

TEST_F(Manufactures, AFullOneSavesUpNoTime) {
    board.Start("hive .");
    Pass(1000);
    Pass(1000);
    Click("hive");
    // Had the hive saved up its 2000 seconds, the place freed by the click would be filled at
    // once. Instead a whole interval starts anew: nothing after 58 seconds, a pack after 61.
    Pass(58);
    EXPECT_EQ(Made(), 2);
    Pass(3);
    EXPECT_EQ(Made(), 3);
}

TEST_F(Manufactures, WithoutAnIntervalOnePackComesEveryFrame) {
    work.interval = {};
    board.Start("hive");
    Step();
    EXPECT_EQ(Made(), 2);
    Step(5);
    EXPECT_EQ(Made(), 3);
}

TEST_F(Manufactures, TheLimitHoldsAcrossSavesAndThenTheEmptyThingGoes) {
    // The limit is for all packs ever made, not for those inside: after two the hive is used up,
    // and only then does being empty destroy it.
    work.limit = {2, 2};
    catalogue["hive"].emptyStorageDestroyer = true;
    board.Start("hive . . .");
    for (int day = 0; day < 2; ++day) {
        board.Reload(61'000);
        Click("hive");
    }
    Step();
    EXPECT_EQ(board.Text(), Drawn(". a a ."));
}

TEST_F(Manufactures, ASavedLimitThatTheTableNoLongerAllowsIsDrawnAnew) {
    work.limit = {7, 7};
    board.Start("hive");
    work.limit = {1, 1};
    // In 1000 seconds the saved limit of 7 would have filled the hive with three.
    board.Reload(1'000'000);
    EXPECT_EQ(Made(), 1);
}

TEST_F(Manufactures, ADisabledOneWaitsAndIsNotUsedUp) {
    work.disabledByDefault = true;
    catalogue["hive"].emptyStorageDestroyer = true;
    board.Start("hive");
    Pass(1000);
    // The 1000 seconds before this are lost; the interval runs from here, so the first pack comes
    // after the 61 seconds below. Though empty, the hive has not been destroyed.
    Controller().EnableProcess(board.First("hive"), *Controller().TryGetFirstProcessId(board.First("hive")));
    Step();
    EXPECT_EQ(Made(), 0);
    board.Reload(61'000);
    EXPECT_EQ(Made(), 1);
}

TEST_F(Manufactures, NothingIsMadeOnDryGroundAndTimeInAnOrbIsMadeUpLater) {
    board.Start("hive:1");
    Pass(1000);
    Pass(1000);
    EXPECT_EQ(Made(), 0);

    board.Start("hive");
    EntityCreator().SpawnOrb(PackOf(Entities{&board.First("hive")}));
    Pass(130);
    EXPECT_EQ(Made(), 0);
    // Opening the orb puts the hive back on the ground, and its 130 seconds become two whole
    // intervals.
    Click("Orb");
    Step();
    EXPECT_EQ(Made(), 2);
}

}  // namespace
