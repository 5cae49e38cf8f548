/*
 * Runs short scripts through the driver and checks what they print, how far the clocks move and
 * how a failure is reported.
 */
#include "engine/device/Process.h"
#include "tests/support/GameTest.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;
using testing::ThrowsMessage;

using DriverTest = GameTest;

TEST_F(DriverTest, RunsCommandsInOrderOnTheVirtualClock) {
    // The wait of 0.5 s takes 30 frames, and 30 more make the 60 frames and 1.000 s that clock
    // prints.
    EXPECT_THAT(Play("echo \"a; b\" c # unheard\n\nwait 0.5; frames 30; clock"),
                ElementsAre("a; b c", StartsWith("frame 60, real 1.000 s")));
    EXPECT_EQ(clocks.unixTime - Frame::virtualStart, 1000);
}

TEST_F(DriverTest, NamesTheLineAndTheCommandThatFail) {
    for (const char* script : {"wait 0\njump", "wait 0\nwait soon", "wait 0\nwait", "wait 0\necho \"open"})
        EXPECT_THAT([&] { Play(script); }, ThrowsMessage<std::runtime_error>(HasSubstr("line 2"))) << script;
    EXPECT_THAT([&] { Play("wait 0; wait soon; frames 1"); },
                ThrowsMessage<std::runtime_error>(StartsWith("line 1 (wait soon): ")));
}

TEST_F(DriverTest, DeletesNoPlayerWhoseFolderItWasGiven) {
    Play("start; profile LevelsProgress 3");
    Quit();
    // The process is given the folder in which the 3 was just saved; it has to fail, and the next
    // start still has to read 3.
    const Process inspection{.arguments = {BuildFolder() / "driver", "--data", data.path, "inspect PayLockDialog"},
                             .quiet = true};
    EXPECT_EQ(inspection.Run().exitCode, 1);
    EXPECT_THAT(Play("start; profile LevelsProgress"), ElementsAre("3"));
}
