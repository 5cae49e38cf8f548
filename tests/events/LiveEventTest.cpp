/*
 * Drives a live event along a scripted calendar and checks the state it reports, then checks how
 * configs are read from CSV text. The first test keeps one event alive while the clock jumps. The
 * next two go through Visit, which builds a new clock and a new event for each start, so the
 * EventSaveState passed in by the caller is what links one day to the next. The last two look at
 * parsed values, exceptions and logged errors.
 */
#include "events/LiveEvent.h"

#include <random>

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
// Both lie far beyond the days used in the cases, the highest of which is 47, so neither can be
// taken for a real day.
constexpr int offline = 1000, neverTold = 1001;  // in place of a day

// All last seven days.
TEST_F(LiveEventTest, FollowsTheServersCalendar) {
    // Without a date the seven days run from when the event is first seen active: announced on day
    // 5 for one day, it is active on 6 and finishing on 13, but if the next look is on day 40 it
    // finishes on 47.
    const struct {
        const char* name;
        bool dated;  // on day 0
        int announcedDays, limitDay;
        bool onlyAnnouncement;
        std::vector<std::pair<int, int>> statesByDay;
    } cases[] = {
        {"dated", true, 2, 0, false, {{-3, Inactive}, {-2, Announcement}, {0, Active}, {-1, Pause}, {7, Finishing}}},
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
            // Going offline drops only the active flag; the time stays at the last day told.
            if (server.active) server.now = day == neverTold ? ServerMoment{5000} : dayZero + day * DAY;
            for (int step = 0; step < 3; ++step) event.Update();
            EXPECT_EQ(event.GetCurrentState(), expected) << each.name << ", day " << day;
        }
    }
}

// One start of the game with these tables. An event that is over ends, as when the player closes its last dialog.
int Visit(const EventCommonConfig& tables, EventSaveState& state, ServerMoment now) {
    ScriptedServerClock server;
    server.now = now;
    LiveEvent event({tables}, state, server, false);
    event.Play();
    for (int step = 0; step < 5; ++step) event.Update();
    // Set on running events too: it turns Finishing into Finished, while an event whose days are
    // not over must still report Active.
    event.canFinish = true;
    event.Update();
    return *event.GetCurrentState();
}

// A day that comes before the one above it is told by a wrong clock.
TEST_F(LiveEventTest, StandsWhereTheTablesAndTheTimeOfEachStartPutIt) {
    const EventCommonConfig ten{.duration = 10 * DAY}, one{.duration = DAY},
        announced{.duration = 10 * DAY, .announcementDuration = 2 * DAY},
        dated{.startTime = dayZero, .startTimeLimit = dayZero + 3 * DAY, .duration = 10 * DAY},
        later{.startTime = dayZero + 40 * DAY, .duration = 10 * DAY},
        past{.startTime = dayZero - 90 * DAY, .duration = 10 * DAY};
    // A Finished reached through a wrong table or clock must not stick. In the first case the
    // start is day 0, so a duration of one day is over by day 5, yet with ten days back in the
    // table the event is active on day 6 and ends on day 10. A start made under a clock that is
    // ahead does stay: begun on day 5, it ends on day 15 though the clock went back to 0.
    const struct {
        const char* name;
        std::vector<std::tuple<int, EventCommonConfig, int>> visits;  // the day, the tables, and how the event stands
    } cases[] = {
        {"a day of a wrong duration", {{0, ten, Active}, {5, one, Finished}, {6, ten, Active}, {10, ten, Finished}}},
        {"wrong from the beginning", {{0, one, Active}, {1, one, Finished}, {2, ten, Active}, {10, ten, Finished}}},
        {"a day of a wrong date", {{0, dated, Active}, {5, later, Pause}, {6, dated, Active}, {10, dated, Finished}}},
        {"put off", {{0, dated, Active}, {5, later, Pause}, {41, later, Active}, {50, later, Finished}}},
        {"a day of a past date", {{0, ten, Active}, {2, past, Finished}, {4, ten, Active}, {10, ten, Finished}}},
        {"a day of a later date", {{0, ten, Active}, {2, later, Pause}, {4, ten, Active}, {10, ten, Finished}}},
        {"missed by a past date", {{0, announced, Announcement}, {1, past, Finished}, {2, announced, Active}}},
        {"too late by a past limit", {{4, dated, StartTimeIsOver}, {5, ten, Active}}},
        {"a clock that is ahead", {{0, ten, Active}, {40, ten, Finished}, {2, ten, Active}, {10, ten, Finished}}},
        {"a clock that is behind", {{0, ten, Active}, {-40, ten, Active}, {9, ten, Active}, {10, ten, Finished}}},
        {"with a date", {{0, dated, Active}, {-40, dated, Pause}, {9, dated, Active}, {10, dated, Finished}}},
        {"begun while it was ahead", {{5, ten, Active}, {0, ten, Active}, {14, ten, Active}, {15, ten, Finished}}},
        {"announced then", {{40, announced, Announcement}, {0, announced, Announcement}, {2, announced, Active}}},
    };
    for (const auto& each : cases) {
        EventSaveState state{.wasConditionsSuccessful = true};
        for (const auto& [day, tables, expected] : each.visits)
            EXPECT_EQ(Visit(tables, state, dayZero + day * DAY), expected) << each.name << ", day " << day;
    }
}

// An operator mistypes a value a week, and puts it right a day later.
TEST_F(LiveEventTest, ASlipCostsAtMostTheDayForWhichItStands) {
    // One generator runs through all the months, so a failing month comes back only if the loop
    // starts again from month 0 with the seed in the message.
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::mt19937 random(seed);
    const auto roll = [&](int from, int to) { return from + static_cast<int>(random() % (to - from + 1)); };
    for (int month = 0; month < 500; ++month) {
        const EventCommonConfig right{.startTime = roll(0, 1) ? dayZero + roll(3, 12) * DAY : ServerMoment(),
                                      .duration = roll(5, 14) * DAY,
                                      .announcementDuration = roll(0, 3) * DAY};
        const int readyDay = roll(2, 12);
        // Both saves live through the same days, calm with the right tables and shaken with the
        // slips, which fall on days 4, 11, 18, 25, 32 and 39.
        EventSaveState calm, shaken;
        std::string slips = fmt::format("seed {}, month {}", seed, month);
        int expected = 0, found = 0;
        for (int day = 0; day < 40; ++day) {
            EventCommonConfig tables = right;
            if (day % 7 == 4) {
                const int days = roll(1, 100), column = roll(0, 3);
                switch (column) {
                case 0: tables.startTime = dayZero + (days - 50) * DAY; break;
                case 1: tables.startTimeLimit = dayZero + (days - 50) * DAY; break;
                case 2: tables.duration = days * DAY; break;
                default: tables.announcementDuration = days * DAY;
                }
                slips += fmt::format(", on day {} {} in column {}", day, days, column);
            }
            if (day >= readyDay) calm.wasConditionsSuccessful = shaken.wasConditionsSuccessful = true;
            expected += Visit(right, calm, dayZero + day * DAY) == Active;
            // A slip day counts as found whatever the event does, since that day may be lost.
            // Visit must stay on the left of the "or": on the right it would be skipped on slip
            // days, and the wrong table would never reach the shaken save.
            found += Visit(tables, shaken, dayZero + day * DAY) == Active || day % 7 == 4;
        }
        EXPECT_GE(found, expected) << slips;
    }
}

TEST_F(LiveEventTest, ABadCellCostsItsWholeTable) {
    // In this notation the sign is turned round: EAST-2 is two hours ahead of UTC. The limit below
    // has no Z and is read as local time, so 12:00 there equals the start at 10:00Z.
    const TimeZone zone("EAST-2");
    auto& configs = object.Add<EventConfigManager>();
    const std::string head = "eventId,startTime,startTimeLimit,duration,notificationOffsetSoon\n";
    configs.AddCommonTable(head + "spring,2021-06-01T10:00:00Z,2021-06-01T12:00:00,14,\"-1,-2\"", "good");
    const EventCommonConfig& spring = configs.Configs().Find("spring")->common;
    EXPECT_EQ(spring.startTime.value, 1'622'541'600'000);
    EXPECT_EQ(spring.startTimeLimit.value, spring.startTime.value);
    EXPECT_THAT(spring.notificationOffsetSoon, testing::ElementsAre(-1, -2));

    const std::string noDate = "1970-01-01T00:00:00Z,1970-01-01T00:00:00Z";
    // Row a is sound here and only b has a bad date, so finding no a at the end shows that the
    // good row went with its table.
    configs.AddCommonTable(head + "a," + noDate + ",1,\nb,soon,,1,", "a bad date");
    configs.AddCommonTable(head + "a," + noDate + ",1,\"-1,soon\"", "a bad offset");
    EXPECT_EQ(log.TakeErrors().size(), 2u);
    EXPECT_FALSE(configs.Configs().Contains("a"));
}

TEST_F(LiveEventTest, ARuleForPointsSaysWhereItCountsAndHowMuch) {
    // Reads a table of one row and returns that rule by value, so it outlives the table.
    const auto rule = [](const std::string& cells) {
        return Orvalib::CsvReader::Read<ExperienceGainConfig>("action,baseExperience,location\n" + cells, "rules")
            .at(0);
    };
    using enum Game::GameLevelType;
    EXPECT_EQ(rule("merge,1,\"Garden, Level\"").AllowedStages(), Garden | Level);
    EXPECT_EQ(rule("merge,1").AllowedStages(), None);
    EXPECT_NO_THROW(rule("merge,0.5,All").Check());
    // The macro covers the reading as well as Check, so a DataError from either would pass.
    EXPECT_THROW(rule("merge,1,Moon").Check(), DataError);
    EXPECT_THROW(rule("merge,much,All").Check(), DataError);
    EXPECT_EQ(log.TakeErrors().size(), 1u);
}

}  // namespace
