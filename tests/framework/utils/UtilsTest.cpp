#include <cstdlib>

#include "framework/utils/EnumTools.h"
#include "framework/utils/OStringUtils.h"
#include "framework/utils/TimeTools.h"
#include "framework/utils/YieldTools.h"
#include "tests/fixtures/TimeZone.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;

namespace {

using UtilsTest = FrameTest;

ENUM(Weather, Rain = 5, Sun = 1)

TEST_F(UtilsTest, PlaceholdersAreFilledOneIndexAfterTheOther) {
    EXPECT_EQ(OStringUtils::Substitute("{0}/{1} {0}", 3, "ten"), "3/ten 3");
    EXPECT_EQ(OStringUtils::Substitute("{0}/{1}", 3), "3/{1}");
    EXPECT_EQ(OStringUtils::Substitute("{0}", "{1}", "x"), "x");
}

TEST_F(UtilsTest, SplittingKeepsTheSeparators) {
    using Parts = std::vector<OStringUtils::StringPart>;
    EXPECT_EQ(OStringUtils::SplitKeepingSeparators("[0-9]+", "1ab23cd"),
              (Parts{{true, "1"}, {false, "ab"}, {true, "23"}, {false, "cd"}}));
}

TEST_F(UtilsTest, EnumerationsAreFoundInAnyLetterCase) {
    EXPECT_EQ(EnumTools::ParseEnum<Weather>("rAIN"), Weather::Rain);
    EXPECT_THROW(EnumTools::ParseEnum<Weather>("Snow"), DataError);
    EXPECT_EQ(EnumTools::GetValues<Weather>(), (std::vector{Weather::Sun, Weather::Rain}));
}

TEST_F(UtilsTest, TheDayEndsAtLocalMidnight) {
    const TimeZone zone("EAST-2");
    clocks.unixTime = Frame::virtualStart + (10 * TimeTools::HOUR - TimeTools::SECOND);
    EXPECT_EQ(TimeTools::LeftToday(), 1000);

    for (const auto [time, rounded] : {std::pair{0, 0}, {1, 1000}, {1000, 1000}, {1001, 2000}, {-1001, -1000}})
        EXPECT_EQ(TimeTools::RoundSeconds(time), rounded);
}

Routine Sleep(double seconds, bool fails) {
    co_await Seconds(seconds);
    if (fails) throw std::runtime_error("broken");
}

TEST_F(UtilsTest, ParallelEndsWithTheLastRoutineEvenIfOneFails) {
    RoutineHolder holder;
    std::vector<Routine> routines;
    routines.push_back(Sleep(1, false));
    routines.push_back(Sleep(0.2, true));
    const RoutineRef all = holder.StartRoutine(YieldTools::Parallel(&holder, std::move(routines)));
    Wait(0.9);
    EXPECT_TRUE(all);
    Wait(0.2);
    EXPECT_FALSE(all);
    EXPECT_EQ(log.TakeErrors(), Lines{"broken"});
}

}  // namespace
