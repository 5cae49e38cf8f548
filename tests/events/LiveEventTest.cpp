#include "events/LiveEvent.h"

#include "events/pass/EventExperienceManager.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/TimeTools.h"
#include "tests/fixtures/ServerClock.h"
#include "tests/fixtures/TimeZone.h"
#include "tests/support/FrameTest.h"

using namespace App;
using namespace App::EventStateId;
using Orvalib::TimeTools::DAY;

namespace {

using LiveEventTest = FrameTest;

const ServerMoment dayZero = ScriptedServerClock().now;
constexpr int offline = 1000, neverTold = 1001;  // in place of a day

// All last seven days.
TEST_F(LiveEventTest, FollowsTheServersCalendar) {
    const struct {
        const char* name;
        bool dated;  // on day 0
        int announcedDays, limitDay;
        bool onlyAnnouncement;
        std::vector<std::pair<int, int>> statesByDay;
    } cases[] = {
        {"dated", true, 2, 0, false, {{-3, Inactive}, {-2, Announcement}, {0, Active}, {-1, Active}, {7, Finishing}}},
        {"joined late", true, 2, 0, false, {{3, Active}}},
        {"missed", true, 2, 0, false, {{8, Inactive}}},
        {"past its limit", true, 2, 2, false, {{3, StartTimeIsOver}, {offline, StartTimeIsOver}}},
        {"away after the announcement",
         false,
         1,
         0,
         false,
         {{5, Announcement}, {40, Active}, {46, Active}, {47, Finishing}}},
        {"on its own time", false, 1, 0, false, {{5, Announcement}, {6, Active}, {12, Active}, {13, Finishing}}},
        {"only announced", false, 1, 0, true, {{0, Announcement}, {3, Announcement}, {8, Finished}}},
        {"over during a pause", false, 0, 0, false, {{0, Active}, {offline, Pause}, {9, Finishing}}},
        {"before the first answer", false, 0, 0, false, {{neverTold, Pause}, {0, Active}, {6, Active}}},
    };
    for (const auto& each : cases) {
        const EventCommonConfig calendar{
            .startTime = each.dated ? dayZero : ServerMoment(),
            .startTimeLimit = each.limitDay ? dayZero + each.limitDay * DAY : ServerMoment(),
            .duration = 7 * DAY,
            .announcementDuration = each.announcedDays * DAY};
        ScriptedServerClock server;
        EventSaveState state{.wasConditionsSuccessful = true};
        LiveEvent event({calendar}, state, server, each.onlyAnnouncement);
        event.Play();
        for (const auto& [day, expected] : each.statesByDay) {
            server.active = day != offline;
            if (server.active) server.now = day == neverTold ? ServerMoment{5000} : dayZero + day * DAY;
            for (int step = 0; step < 3; ++step) event.Update();
            EXPECT_EQ(event.GetCurrentState(), expected) << each.name << ", day " << day;
        }
    }
}

TEST_F(LiveEventTest, ABadCellCostsItsWholeTable) {
    const TimeZone zone("EAST-2");
    auto& configs = object.Add<EventConfigManager>();
    const std::string head = "eventId,startTime,startTimeLimit,duration,notificationOffsetSoon\n";
    configs.AddCommonTable(head + "spring,2021-06-01T10:00:00Z,2021-06-01T12:00:00,14,\"-1,-2\"", "good");
    const EventCommonConfig& spring = configs.Configs().Find("spring")->common;
    EXPECT_EQ(spring.startTime.value, 1'622'541'600'000);
    EXPECT_EQ(spring.startTimeLimit.value, spring.startTime.value);
    EXPECT_THAT(spring.notificationOffsetSoon, testing::ElementsAre(-1, -2));

    const std::string noDate = "1970-01-01T00:00:00Z,1970-01-01T00:00:00Z";
    configs.AddCommonTable(head + "a," + noDate + ",1,\nb,soon,,1,", "a bad date");
    configs.AddCommonTable(head + "a," + noDate + ",1,\"-1,soon\"", "a bad offset");
    EXPECT_EQ(log.TakeErrors().size(), 2u);
    EXPECT_FALSE(configs.Configs().Contains("a"));
}

TEST_F(LiveEventTest, ARuleForPointsSaysWhereItCountsAndHowMuch) {
    const auto rule = [](const std::string& cells) {
        return Orvalib::CsvReader::Read<ExperienceGainConfig>("action,baseExperience,location\n" + cells, "rules")
            .at(0);
    };
    using enum Game::GameLevelType;
    EXPECT_EQ(rule("merge,1,\"Garden, Level\"").AllowedStages(), Garden | Level);
    EXPECT_EQ(rule("merge,1").AllowedStages(), None);
    EXPECT_NO_THROW(rule("merge,0.5,All").Check());
    EXPECT_THROW(rule("merge,1,Moon").Check(), DataError);
    EXPECT_THROW(rule("merge,much,All").Check(), DataError);
    EXPECT_EQ(log.TakeErrors().size(), 1u);
}

}  // namespace
