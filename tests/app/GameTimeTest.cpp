#include "app/GameTime.h"

#include "tests/support/FrameTest.h"

using namespace App;

using GameTimeTest = FrameTest;

TEST_F(GameTimeTest, StandsStillUntilTheLastOwnerLetsGo) {
    const TimeController& time = object.Add<TimeController>();
    const int dialog = 0, ending = 0;
    frame.Step(0.25);
    GameTime::AddTimeLock(&dialog);
    GameTime::AddTimeLock(&dialog);
    EXPECT_EQ(GameTime::DeltaTime(), 0) << "already in the frame in which it is locked";
    {
        const Contribution lock = GameTime::HoldTimeLock(&ending);
        GameTime::RemoveTimeLock(&dialog);
        frame.Step(0.5);
        EXPECT_EQ(GameTime::DeltaTime(), 0);
        EXPECT_EQ(time.GlobalDeltaTimeMs(), 500);
    }
    frame.Step(0.25);
    EXPECT_EQ(GameTime::DeltaTime(), 0.25);
    EXPECT_EQ(clocks.game.value, 0.5);
}
