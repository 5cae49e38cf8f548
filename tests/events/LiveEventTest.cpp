#include "events/LiveEvent.h"

#include <random>

#include "engine/data/Json.h"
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
        const EventCalendar calendar{.startTime = each.dated ? dayZero : ServerMoment(),
                                     .startTimeLimit = each.limitDay ? dayZero + each.limitDay * DAY : ServerMoment(),
                                     .duration = 7 * DAY,
                                     .announcementDuration = each.announcedDays * DAY};
        ScriptedServerClock server;
        EventSaveState state{.wasConditionsSuccessful = true};
        LiveEvent event({{.calendar = calendar}}, state, server, each.onlyAnnouncement);
        event.Play();
        for (const auto& [day, expected] : each.statesByDay) {
            server.active = day != offline;
            if (server.active) server.now = day == neverTold ? ServerMoment{5000} : dayZero + day * DAY;
            for (int step = 0; step < 3; ++step) event.Update();
            EXPECT_EQ(event.GetCurrentState(), expected) << each.name << ", day " << day;
        }
    }
}

// One start of the game with these tables. An event that is over ends, as when the player closes its last dialog.
int Visit(const EventCalendar& tables, EventSaveState& state, ServerMoment now, int leaps = 0) {
    ScriptedServerClock server;
    server.now = now;
    server.leaps = leaps * DAY;
    LiveEvent event({{.calendar = tables}}, state, server, false);
    event.Play();
    for (int step = 0; step < 5; ++step) event.Update();
    event.canFinish = true;
    event.Update();
    return *event.GetCurrentState();
}

TEST_F(LiveEventTest, FollowsTablesThatChangeFromStartToStart) {
    const EventCalendar ten{.duration = 10 * DAY}, one{.duration = DAY},
        dated{.startTime = dayZero, .duration = 10 * DAY}, later{.startTime = dayZero + 40 * DAY, .duration = 10 * DAY},
        past{.startTime = dayZero - 90 * DAY, .duration = 10 * DAY};
    const struct {
        const char* name;
        std::vector<std::tuple<int, EventCalendar, int>> visits;  // the day, the tables, and how the event then stands
    } cases[] = {
        {"a day of a wrong duration", {{0, ten, Active}, {5, one, Active}, {6, ten, Active}, {10, ten, Finished}}},
        {"a week of it",
         {{0, ten, Active}, {2, one, Active}, {5, one, Finished}, {9, ten, Active}, {10, ten, Finished}}},
        {"wrong from the beginning", {{0, one, Active}, {1, one, Finished}, {2, ten, Active}, {11, ten, Finished}}},
        {"shortened for good", {{0, ten, Active}, {4, one, Active}, {6, one, Finished}, {20, one, Finished}}},
        {"a day of a wrong date", {{0, dated, Active}, {5, later, Active}, {6, dated, Active}, {10, dated, Finished}}},
        {"put off", {{0, dated, Active}, {5, later, Active}, {7, later, Inactive}, {41, later, Active}}},
        {"again on a later date",
         {{0, dated, Active}, {12, later, Inactive}, {41, later, Active}, {51, later, Finished}}},
        {"a week of a past date",
         {{0, ten, Active}, {2, past, Active}, {4, past, Finished}, {8, ten, Active}, {10, ten, Finished}}},
        {"a week of a later date",
         {{0, ten, Active},
          {2, later, Active},
          {4, later, Inactive},
          {8, ten, Active},
          {9, ten, Active},
          {10, ten, Finished}}},
        {"begun while the clock was ahead",
         {{5, ten, Active}, {0, ten, Active}, {9, ten, Active}, {10, ten, Finished}}},
        {"played to its end", {{0, ten, Active}, {10, ten, Finished}, {50, ten, Finished}}},
    };
    for (const auto& each : cases) {
        EventSaveState state{.wasConditionsSuccessful = true};
        for (const auto& [day, tables, expected] : each.visits) {
            EXPECT_EQ(Visit(tables, state, dayZero + day * DAY), expected) << each.name << ", day " << day;
            state.wasConditionsSuccessful = true;
        }
    }

    EventSaveState missed{
        .startTime = dayZero, .wasConditionsSuccessful = true, .stateMachineState = {Finished, Announcement}};
    EXPECT_EQ(Visit(ten, missed, dayZero + 90 * DAY), Active) << "missed in an earlier release";
}

// After a leap of twenty days the server's clock shows a date twenty days later than the one that counts.
TEST_F(LiveEventTest, WithADateItIsOverTwoDaysAfterALeapAndNotInOneVisit) {
    const EventCalendar dated{.startTime = dayZero, .duration = 10 * DAY};
    const struct {
        const char* name;
        std::vector<std::tuple<int, int, int>> visits;  // the day, the leaps, and how the event then stands
    } cases[] = {
        {"a clock that is ahead, behind, and ahead for good",
         {{3, 0, Active}, {4, 20, Active}, {5, 0, Active}, {6, -20, Active}, {7, 20, Active}, {9, 20, Finished}}},
        {"a visit every ten days", {{2, 0, Active}, {2, 10, Active}, {2, 20, Finished}, {2, 30, Finished}}},
        {"away before its start and over its end",
         {{-50, 0, Inactive}, {-50, 51, Active}, {-50, 70, Active}, {-48, 70, Finished}}},
    };
    for (const auto& each : cases) {
        EventSaveState state{.wasConditionsSuccessful = true};
        for (const auto& [day, leaps, expected] : each.visits)
            EXPECT_EQ(Visit(dated, state, dayZero + day * DAY, leaps), expected) << each.name << ", day " << day;
    }
}

// Somebody comes back and reads how long the festival still lasts. For two days it may be a slip that it is over.
TEST_F(LiveEventTest, WhatTheCountdownSaysAfterALongAbsenceIsWhatThePlayerGets) {
    const EventCalendar dated{.startTime = dayZero, .duration = 28 * DAY};
    for (const auto& [daysAway, daysLeft] : {std::pair(0, 26), {10, 16}, {25, 2}, {60, 2}}) {
        EventSaveState state{.wasConditionsSuccessful = true};
        Visit(dated, state, dayZero + 2 * DAY);
        ScriptedServerClock server;
        server.now = dayZero + 2 * DAY;
        server.leaps = daysAway * DAY;
        LiveEvent event({{.calendar = dated}}, state, server, false);
        event.Play();
        event.Update();
        EXPECT_EQ(event.Countdown(), daysLeft * DAY) << daysAway << " days away";
        server.now = server.now + event.Countdown();
        for (int step = 0; step < 2; ++step) event.Update();
        EXPECT_TRUE(event.IsIn(Finishing)) << daysAway << " days away";
    }
}

// An operator mistypes a value a week, and puts it right a day later.
TEST_F(LiveEventTest, NoSlipThatIsPutRightTakesADayOfAnEventFromAPlayer) {
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::mt19937 random(seed);
    const auto roll = [&](int from, int to) { return from + static_cast<int>(random() % (to - from + 1)); };
    int visits = 0, given = 0;
    for (int month = 0; month < 2000; ++month) {
        const EventCalendar right{.startTime = roll(0, 1) ? dayZero + roll(3, 12) * DAY : ServerMoment(),
                                  .duration = roll(5, 14) * DAY,
                                  .announcementDuration = roll(0, 3) * DAY};
        const int readyDay = roll(2, 12);
        EventSaveState calm, shaken;
        std::string slips = fmt::format("seed {}, month {}", seed, month);
        for (int day = 0; day < 35; ++day) {
            EventCalendar tables = right;
            if (day % 7 == 4) {
                switch (const int days = roll(1, 100); roll(0, 3)) {
                case 0: tables.startTime = dayZero + (days - 50) * DAY; break;
                case 1: tables.startTimeLimit = dayZero + (days - 50) * DAY; break;
                case 2: tables.duration = days * DAY; break;
                default: tables.announcementDuration = days * DAY;
                }
                slips += fmt::format(", on day {} {}", day, WriteJson(tables));
            }
            if (day > 0 && roll(0, 4) == 0) continue;
            const ServerMoment now = dayZero + day * DAY + roll(0, 23) * Orvalib::TimeTools::HOUR;
            if (day >= readyDay) calm.wasConditionsSuccessful = shaken.wasConditionsSuccessful = true;
            const bool expected = Visit(right, calm, now) == Active, found = Visit(tables, shaken, now) == Active;
            EXPECT_GE(found, expected) << "day " << day << ", " << slips;
            visits += expected;
            given += found && !expected;
        }
    }
    EXPECT_LT(given, visits / 50) << "seed " << seed;  // nobody can take back the day that a slip has given
}

TEST_F(LiveEventTest, ABadCellCostsItsWholeTable) {
    const TimeZone zone("EAST-2");
    auto& configs = object.Add<EventConfigManager>();
    const std::string head = "eventId,startTime,startTimeLimit,duration,notificationOffsetSoon\n";
    configs.AddCommonTable(head + "spring,2021-06-01T10:00:00Z,2021-06-01T12:00:00,14,\"-1,-2\"", "good");
    const EventCommonConfig& spring = configs.Configs().Find("spring")->common;
    EXPECT_EQ(spring.calendar.startTime.value, 1'622'541'600'000);
    EXPECT_EQ(spring.calendar.startTimeLimit.value, spring.calendar.startTime.value);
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
