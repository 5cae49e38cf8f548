#include "app/LaunchOptions.h"

#include "tests/support/FrameTest.h"

using App::LaunchOptions;

namespace {

TEST(LaunchOptions, TakeTheirValuesAndLeaveTheOtherWords) {
    const LaunchOptions options = LaunchOptions::Parse(Lines{"--picture", "a.png", "2.5", "wait 1", "--seed", "7"});
    EXPECT_EQ(options.picture, "a.png");
    EXPECT_EQ(options.pictureSeconds, 2.5);
    EXPECT_FALSE(options.window);
    EXPECT_EQ(options.seed, 7u);
    EXPECT_EQ(options.rest, Lines{"wait 1"});
}

TEST(LaunchOptions, TakeAPictureAfterTenSecondsUnlessTheySayWhen) {
    for (const Lines& words : {Lines{"--picture", "a.png"}, Lines{"--picture", "a.png", "--offline"}})
        EXPECT_EQ(LaunchOptions::Parse(words).pictureSeconds, 10);
}

TEST(LaunchOptions, RefuseWhatIsUnknownOrIncomplete) {
    for (const Lines& words :
         {Lines{"--fast"}, Lines{"--picture"}, Lines{"--data", "--offline"}, Lines{"--seed", "many"}})
        EXPECT_THROW(LaunchOptions::Parse(words), std::exception) << words[0];
}

}  // namespace
