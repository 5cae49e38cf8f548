#include "tests/fixtures/FullDisk.h"
#include "tests/support/GameTest.h"

using testing::ElementsAre;

TEST_F(GameTest, AFullDiskIsToldUntilThereIsRoomAgain) {
    Play("start; wait 1");
    {
        const FullDisk full(0);
        EXPECT_THAT(Play("wallet Coin 7; wait 1; dialogs"), ElementsAre("DiskFullAlert"));
        EXPECT_THAT(Play("click okButton; wait 100; dialogs"), ElementsAre(""));
        EXPECT_THAT(Play("wait 100; dialogs"), ElementsAre("DiskFullAlert"));
    }
    log.TakeErrors();
    EXPECT_THAT(Play("wait 4; dialogs"), ElementsAre(""));
    Kill();
    EXPECT_THAT(Play("start; wallet Coin"), ElementsAre("7"));
}
