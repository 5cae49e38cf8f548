#include <set>

#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/notifications/NotificationManager.h"
#include "game/views/marks/ArrowPointersController.h"
#include "tests/support/DeedTest.h"

using namespace App;
using Orvalib::TimeTools::HOUR;
using Orvalib::TimeTools::Now;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

namespace {

using DailyRewardCardsTest = FrameTest;

// An Uncommon day is marked with +, an Epic one with !.
std::string DaysOf(const DailyRewardsPack& pack) {
    Lines days;
    for (const DailyRewardCard& card : pack.cards) {
        using enum Game::EntityRarity;
        days.push_back(fmt::format("{}{}", card.day,
                                   card.cardRarity == Epic     ? "!"
                                   : card.cardRarity == Common ? ""
                                                               : "+"));
    }
    return fmt::to_string(fmt::join(days, " "));
}

TEST_F(DailyRewardCardsTest, TheStripShowsTheGroupAndTheEndOfItsChain) {
    const DailyRewardsConfig three, seven{.chainSize = 7, .maxCards = 4, .minCards = 3};
    const struct {
        DailyRewardsConfig config;
        int daysPassed, hoursToWait;
        std::string strip;
    } cases[] = {
        {three, 0, 1, "0+ 2!"},     {three, 2, 1, "2!"},        {three, 3, 2, "2!"},
        {three, 3, 1, "3+ 5!"},     {three, 0, 9, "0+ 2!"},  // the clock was set back on the first day
        {seven, 2, 0, "0 1 2+ 6!"}, {seven, 3, 0, "3 4 5+ 6!"}, {seven, 8, 0, "6! 7 8+"},
    };
    for (const auto& [config, daysPassed, hoursToWait, strip] : cases) {
        const DailyRewardsProgress progress{.nextRewardOpeningTime = Now() + hoursToWait * HOUR,
                                            .daysPassed = daysPassed};
        DailyRewardCardsGenerator generator(progress);
        generator.currentConfig = config;
        EXPECT_THROW(generator.GeneratePack(), std::out_of_range);
        generator.rewardConfigs[0] = {};
        EXPECT_EQ(DaysOf(generator.GeneratePack()), strip);
    }
}

struct DailyRewardsTest : GameTest {
    DailyRewardsTest() { Play("start; wait 0.4"); }

    static DailyRewardsManager& Gifts() { return *AppManager::dailyRewardsManager; }
    static std::string Take(int day) { return fmt::format("click day{}/body/front/buttonClaim; ", day); }
    static std::vector<NotificationType> Reminders() {
        std::vector<NotificationType> types;
        for (const auto& queued : AppManager::notificationManager->Queue())
            if (queued.type != NotificationType::LongTimeNoSee) types.push_back(queued.type);
        return types;
    }
    bool Alerts() { return std::ranges::count(Play("labels market/button"), "!") > 0; }

    const std::string openTab = "click market/button; wait 0.4; click Daily; wait 0.6; ";
};

TEST_F(DailyRewardsTest, AGiftOpensByTheClockAndFallsIntoTheGardenAsAChest) {
    EXPECT_THAT(Play(openTab + "labels day0"), Contains(HasSubstr("Opens in 19h")));
    EXPECT_THAT(Play("away 72000; " + openTab + "labels day0"), Contains("Take it"));
    EXPECT_THAT(Play(Take(0) + "wait 0.6; labels day0"), Contains("Taken"));
    EXPECT_THAT(Play("labels day1"), Contains(HasSubstr("Opens in")));
    EXPECT_THAT(Play("click day1/body/buttonInfo; wait 0.4; labels day1"), Contains("And three of these"));
    EXPECT_THAT(Reminders(), ElementsAre(NotificationType::DailyRewardAvailable));
    Play("click closeBtn; wait 1");
    const Game::GameManager& world = *Game::GameManager::current;
    EXPECT_TRUE(world.arrowsController->HasArrows(*world.contentLayer->GetEntities("DailyRewardChest_Common").at(0)));
    EXPECT_THAT(Play("tapthing DailyRewardChest_Common; wait 1; count AlarmClock_0"), ElementsAre("1"));
}

TEST_F(DailyRewardsTest, TheLastGiftOfAGroupBringsTheCardsOfTheNext) {
    Play("gift-day 6; " + openTab + "wait 0.6; " + Take(6) + "wait 2.8");
    EXPECT_THAT(Play("labels day7"), IsSupersetOf({HasSubstr("Day 8"), HasSubstr("Opens in")}));
    EXPECT_THAT(Play("gift-day 13; wait 1.2; " + Take(13) + "wait 0.6; labels day13"), Contains("Taken"));
    Play("wait 2.4");
    EXPECT_THAT(Play("labels day14"), IsSupersetOf({HasSubstr("Day 1"), HasSubstr("Opens in")}));
    EXPECT_THAT(Play("count DailyRewardChest_Uncommon; count DailyRewardChest_Epic"), ElementsAre("1", "1"));
}

TEST_F(DailyRewardsTest, TheBadgeFollowsTheClockBothWaysAndNoDayIsLost) {
    Play("gift-day 12; gift-claim; wait 0.1");
    EXPECT_THAT(Reminders(), ElementsAre(NotificationType::DailyRewardFinal));
    EXPECT_FALSE(Alerts());
    Play("away 864000; wait 1.1");
    EXPECT_TRUE(Alerts());
    Play("away -864000; wait 1.1");
    EXPECT_FALSE(Alerts());

    Gifts().TryClaimReward(12);
    EXPECT_THAT(log.TakeErrors(), Contains(HasSubstr("Can't claim 12 day")));
    EXPECT_EQ(Gifts().DaysPassed(), 13);
}

TEST_F(DailyRewardsTest, AGiftOpenedOrTakenWhileTheClockWasAheadDelaysTheNextNoLonger) {
    for (const auto& [deed, daysPassed] : {std::pair{"wait 1.1", 3}, {"gift-claim", 4}}) {
        Play(fmt::format("away 864000; gift-day 3; {}; away -864000; wait 1.1", deed));
        EXPECT_LE(Gifts().TimeToOpening(), 20 * HOUR);
        EXPECT_GT(Gifts().TimeToOpening(), 19 * HOUR);
        EXPECT_EQ(Gifts().DaysPassed(), daysPassed);
    }
}

TEST_F(DailyRewardsTest, AWaitThatWasTooLongInTheTableCountsFromTheLastClaim) {
    Play("gift-day 3; gift-claim; away 18000");
    Gifts().SetRewardTimer(200 * HOUR);
    Play("wait 1.1");
    EXPECT_LE(Gifts().TimeToOpening(), 15 * HOUR);
    EXPECT_GT(Gifts().TimeToOpening(), 14 * HOUR);
}

TEST_F(DailyRewardsTest, DaysBeyondTheTableRepeatItsLastChainAndABadTableTakesNothingAway) {
    EXPECT_THROW(Gifts().AddTable("day,guaranteedReward\n0,Coin_0\n0,Coin_1", "twice"), DataError);
    const Lines content = Play("gift-day 97; gift-claim");
    ASSERT_EQ(content.size(), 5u);
    EXPECT_THAT(Lines(content.begin(), content.begin() + 2), ElementsAre("EventChest_Double x1", "Gem_2 x1"));
    EXPECT_EQ(std::set(content.begin(), content.end()).size(), 5u);

    Gifts().AddTable("day,guaranteedReward,possibleReward\n0,Coin_0,\"Coin_1,Coin_2\"", "too few to draw");
    EXPECT_THROW(Gifts().TryClaimReward(98), std::invalid_argument);
    EXPECT_EQ(Gifts().DaysPassed(), 98);
}

std::string Days() { return std::to_string(AppManager::dailyRewardsManager->DaysPassed()); }

const Deed deeds[] = {
    {.name = "Claim",
     .prepare = "gift-day 0",
     .act = "gift-claim",
     .watched = {"DailyRewardChest_Common"},
     .look = Days},
    {.name = "ClaimInAFullGarden",
     .prepare = "grant Shell_4*60; wait 2",
     .act = "gift-claim",
     .watched = {"Orb"},
     .look = Days},
};
INSTANTIATE_TEST_SUITE_P(DailyGifts, DeedTest, testing::ValuesIn(deeds), Deed::Name);

}  // namespace
