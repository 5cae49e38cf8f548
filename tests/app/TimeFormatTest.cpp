#include "app/localization/TimeFormat.h"

#include "framework/localization/LocalizationManager.h"
#include "tests/fixtures/TimeZone.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;
using namespace App::TimeFormat;
using testing::ElementsAre;

namespace {

struct TimeFormats : FrameTest {
    TimeFormats() {
        texts.model.Merge(
            "strings\ten\tru\tde\n"
            "timeFormatDHMS\t#d ,#h ,#m ,#s\t#д ,#ч ,#м ,#с\t#T ,#Std\u00A0\n"
            "timeFormatDColons\t#d ,#:,#:,#",
            "test");
        texts.SetCurrentLang(Locale::en);
        texts.StartRoutine(texts.Init());
    }

    LocalizationManager& texts = object.Add<LocalizationManager>();
};

TEST_F(TimeFormats, ShowTheUnitsThatMatter) {
    const struct {
        const char *time, *timer, *delta, *events, *refillable;
    } cases[] = {
        {"0", "00:00:00", "0s", "0s", "0h 0m 0s"},
        {"1500", "00:00:02", "2s", "2s", "0h 0m 2s"},
        {"1m30s", "00:01:30", "1m 30s", "1m 30s", "0h 1m 30s"},
        {"1h59m59s1", "02:00:00", "2h 0m 0s", "2h 0m 0s", "2h 0m 0s"},
        {"26h", "1d 02:00:00", "1d", "1d 2h", "1d 2h 0m 0s"},
        {"300d4h5m6s", "300d 04:05:06", "300d", "300d 4h", "300d 4h 5m 6s"},
    };
    for (const auto& row : cases) {
        const std::int64_t time = ParseTime(row.time);
        EXPECT_THAT((Lines{Timer(time), TimeDelta(time), TimeDeltaEvents(time), RefillableProductTimer(time)}),
                    ElementsAre(row.timer, row.delta, row.events, row.refillable));
    }
    EXPECT_EQ(DHM(ParseTime("26h5m7s")), "1d 02h 05m");
    EXPECT_EQ(DHMSOnlyTwo(ParseTime("1h5m7s")), "1h 5m");
    EXPECT_EQ(DHMSOnlyTwo(ParseTime("5m7s")), "5m 7s");
    for (const auto& [time, text] :
         {std::pair("6d11h", "7d"), {"2d", "2d"}, {"1d23h", "47h"}, {"1h30m1s", "91m"}, {"1m59s", "119s"}, {"0", "0s"}})
        EXPECT_EQ(GreatestUnit(ParseTime(time)), text);
    EXPECT_EQ(DHMSOnlyNonZero(ParseTime("1d5m")), "1d 5m");
    EXPECT_EQ(DHMSOnlyNonZero(0), "");
    EXPECT_EQ(Custom(245'900, "mm\\:ss"), "04:05");
    EXPECT_EQ(Custom(ParseTime("75m5s"), "h\\h mm\\:ss"), "1h 15:05");
}

TEST_F(TimeFormats, TellWhatThePlayersClockShows) {
    const std::chrono::sys_days summer = std::chrono::July / 1 / 2026, winter = std::chrono::December / 1 / 2026;
    const struct {
        const char* zone;
        std::chrono::sys_days day;
        const char* clock;
    } cases[] = {
        {"BRT3", summer, "21:00"},
        {"IST-5:30", summer, "05:30"},
        {"CET-1CEST,M3.5.0,M10.5.0/3", summer, "02:00"},
        {"CET-1CEST,M3.5.0,M10.5.0/3", winter, "01:00"},
    };
    for (const auto& [name, day, clock] : cases) {
        const TimeZone zone(name);
        const std::int64_t midnight = std::chrono::milliseconds(day.time_since_epoch()).count();
        for (const int skew : {-100'000, 0, 100'000}) EXPECT_EQ(ClockTime({midnight + skew}), clock) << name;
    }
}

TEST_F(TimeFormats, FollowTheLanguageAndOutliveBadInput) {
    texts.SetCurrentLang(Locale::ru);
    EXPECT_EQ(TimeDelta(90'000), "1м 30с");

    texts.SetCurrentLang(Locale::de);
    EXPECT_EQ(TimeDelta(ParseTime("1h1s")), "1Std");
    EXPECT_EQ(ParseTime("1h 30m"), 0);
    EXPECT_EQ(ParseTime("99999999999d"), 0);
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Invalid time format timeFormatDHMS", "Unknown time format:1h 30m",
                                              "Unknown time format:99999999999d"));
}

}  // namespace
