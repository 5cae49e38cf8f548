/*
 * Lets days pass for a gem subscription and checks the gems paid, the days left and what survives
 * a restart. A test usually buys, closes the reward dialog with Claim and then moves the clock,
 * either in the running game or between two runs. Later tests make the simulated backend give no
 * time, a shifted time or a late one, because the days count by the server's clock.
 */
#include "economy/subscriptions/SubscriptionsManager.h"

#include "app/AppManager.h"
#include "app/VirtualClock.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Http.h"
#include "tests/support/BackendTest.h"
#include "tests/support/DeedTest.h"

using namespace App;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Thirty days of 14 gems, and 100 at once. The player has 10.
struct SubscriptionsManagerTest : BackendTest {
    // Null without a running subscription, so tests that read its fields need a purchase first.
    static const SubscriptionStatus* Status() {
        return AppManager::subscriptions->TryGetSubscriptionStatus("gem_calendar");
    }
    static std::string Owed() {
        return fmt::format("{} first, {} days", Status()->firstRewardsOwed, Status()->checkedInDays.Count());
    }

    // Ends with the reward dialog open and its gems not yet paid. A test that counts them goes on
    // with a claim.
    void Buy() { Play("start; buy gem_calendar; store yes; wait 0.4; click okButton; wait 1.6"); }
    // A negative number takes the clock back.
    void ComeBackAfter(int days) { Play(fmt::format("away {}; wait 0.1", days * 86400)); }
    void StartAgainAfter(int days) {
        Quit();
        VirtualClock::SetStart(data.path, clocks.unixTime + days * Orvalib::TimeTools::DAY);
        Play("start; wait 0.4");
    }
    void StartAgainAfterAPowerCut() {
        // Read before the kill and handed to the next start, so that no time seems to pass. Unlike
        // Quit, the kill leaves the next run with just what was saved by then.
        const UnixMoment now = clocks.unixTime;
        Kill();
        VirtualClock::SetStart(data.path, now);
        Play("start; wait 0.4");
    }
    // Closes the dialog, and gives the gems that the player has then.
    int Claim(std::string_view how = "click claimButton") {
        return std::stoi(Play(fmt::format("{}; wallet Gem", how)).back());
    }
};

TEST_F(SubscriptionsManagerTest, PaysTheDaysOnWhichThePlayerCameAndThenEnds) {
    Buy();
    // 10 + 100, paid although the tap misses the button. The day of the purchase brings no 14 of
    // its own.
    EXPECT_EQ(Claim("tap 10 450"), 110);
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 30);

    // Three visits in five days: 3 * 14 gems are paid, and 30 - 5 = 25 days are left with up to 25
    // * 14 = 350 gems.
    for (const int days : {1, 1, 3}) ComeBackAfter(days);
    EXPECT_THAT(
        Play("wait 0.4; labels SubscriptionRewardDialog"),
        Contains("Gems to come: up to 350\nDays left: 25\nEach day you visit brings some. The next begins at 00:00."));
    EXPECT_EQ(Claim(), 110 + 3 * 14);

    // These 25 days end exactly on day 30, which still pays. With the three visits before, that
    // makes seven.
    for (const int days : {7, 7, 7, 4}) ComeBackAfter(days);
    EXPECT_THAT(Play("wait 0.4; labels footerText"), ElementsAre("That was the last page. It was a good month."));
    EXPECT_EQ(Claim("key Escape"), 110 + 7 * 14);
    EXPECT_FALSE(Status());
}

TEST_F(SubscriptionsManagerTest, ADialogThatIsStillOpenAfterTheLastDayIsPaid) {
    Buy();
    Claim();
    // The last visit is on day 31 and brings nothing, but days 7, 14, 21 and 28 are still owed.
    // The subscription stays until the dialog has paid them.
    for (const int days : {7, 7, 7, 7, 3}) ComeBackAfter(days);
    StartAgainAfterAPowerCut();
    EXPECT_EQ(Claim(), 110 + 4 * 14);
    EXPECT_FALSE(Status());
}

TEST_F(SubscriptionsManagerTest, EachVisitIsPaidAtOnceHoweverShortItIs) {
    Buy();
    Claim();
    for (const int gems : {124, 138}) {
        StartAgainAfter(1);
        EXPECT_EQ(Claim(), gems);
    }
    StartAgainAfter(0);
    EXPECT_THAT(Play("dialogs"), ElementsAre(""));
}

TEST_F(SubscriptionsManagerTest, WhoBoughtItWhileTheTableHadTooFewDaysGetsThemAll) {
    // The table says 13 days at the purchase and 30 afterwards. After one day 29 are left, so the
    // length is read from the current table and not fixed by the purchase.
    Offer({{"tables/market.yaml", "gem_calendar: {days: 30", "gem_calendar: {days: 13"}}, Packages::AllButMedia);
    Buy();
    Claim();
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 13);
    Offer({});
    StartAgainAfter(1);
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 29);
}

// The second purchase adds its 30 days to the 27 left. One dialog then pays both first rewards and
// the one visit, 10 + 200 + 14 = 224.
TEST_F(SubscriptionsManagerTest, WhoHasPaidTwiceGetsAllOfBoth) {
    Buy();
    ComeBackAfter(3);
    Play("buy gem_calendar; store yes; wait 0.4");
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 30 + 27);
    StartAgainAfterAPowerCut();
    EXPECT_EQ(Claim(), 10 + 2 * 100 + 14);
}

TEST_F(SubscriptionsManagerTest, SwitchedOffItIsOnTheShelfOnlyForWhoHasIt) {
    const auto isShown = [] {
        MarketProduct* calendar = AppManager::purchaseManager->TryGetProduct("gem_calendar");
        return std::ranges::count(AppManager::marketManager->GetShownProducts(), calendar) > 0;
    };
    const ContentChange off{"tables/features.yaml", "Subscriptions:              yes", "Subscriptions: no"};
    Offer({off});
    Play("start; buy gem_calendar; wait 0.4");
    EXPECT_FALSE(isShown() || Status());
    Quit();
    Offer({});
    Buy();
    Claim();
    Quit();
    Offer({off});
    // The purchase was made while the feature was on, so the product stays on the shelf and the
    // next day still pays 110 + 14.
    StartAgainAfter(1);
    EXPECT_TRUE(isShown());
    EXPECT_EQ(Claim(), 124);
}

// The device's clock is ten days behind.
TEST_F(SubscriptionsManagerTest, TheDaysCountByTheServersClockAlsoWhenItIsKnownLate) {
    backend.Behave({.path = "/time", .status = 500});
    Buy();
    Claim();
    StartAgainAfter(0);
    // Without the server's time the first 100 gems are paid, but the days do not start to count.
    EXPECT_FALSE(Status()->HasBegun());
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 30);

    backend.Behave({.clockShift = 10 * Orvalib::TimeTools::DAY});
    // The finger is held down while the time becomes known, and the dialog waits until it is
    // released.
    Play("press 700 400; wait 6");
    EXPECT_EQ(Status()->boughtDateTime.Date(), SubscriptionsManager::Now().Date());
    EXPECT_THAT(Play("dialogs; release 700 400; wait 1.2; dialogs"), ElementsAre("", "SubscriptionRewardDialog"));
    EXPECT_EQ(Claim(), 124) << "the day of the purchase, which nobody had checked in before";
    // Still 30 after a paid day, since the days left count from the date and not from the
    // payments.
    EXPECT_EQ(AppManager::subscriptions->GetDaysLeft("gem_calendar"), 30);
    StartAgainAfter(1);
    EXPECT_EQ(Claim(), 138);
}

// The device's clock is three hours and a half behind, so at 20:30 it is midnight.
TEST_F(SubscriptionsManagerTest, TheCardTellsAtWhatHourOfThePlayersClockTheNextDayBegins) {
    backend.Behave({.clockShift = 210 * Orvalib::TimeTools::MINUTE});
    Play("start; wait 0.4; click market/button; wait 0.5; click Gems; wait 0.5");
    // 520 is 100 at once and 30 * 14 for the days.
    EXPECT_THAT(Play("labels gem_calendar"),
                Contains("Gems on each day you visit, up to 520 in all\nNew day at 20:30"));
}

// The server's clock still shows the time from before the sleep.
TEST_F(SubscriptionsManagerTest, APurchaseRightAfterALongSleepLosesNoDays) {
    Play("start; wait 0.2");
    backend.Behave({.path = "/time", .delay = 600});
    Http::SetPatience(0);
    for (int sleep = 0; sleep < 4; ++sleep) Play("away 14400");
    // Four sleeps of four hours have passed. The purchase must wait for a fresh time and not take
    // the old one for its date.
    AppManager::subscriptions->OnSubscriptionBought("gem_calendar");
    EXPECT_FALSE(Status()->HasBegun());
    server.Stop();
    backend.Behave({});
    server.Start();
    // This setting is not part of the fixture, so it is put back for the tests that follow.
    Http::SetPatience(Http::usualPatience);
    Play("wait 6");
    EXPECT_EQ(Status()->boughtDateTime.Date().time_since_epoch() / std::chrono::days(1),
              clocks.unixTime.value / Orvalib::TimeTools::DAY);
}

TEST_F(SubscriptionsManagerTest, EachDayIsPaidOnceInWhateverOrderTheyCome) {
    Buy();
    Claim();
    ComeBackAfter(2);
    EXPECT_EQ(Claim("garden; garden; wait 0.4"), 124) << "who leaves the garden takes the reward along";
    // The clock goes to days 1, 2, 1 and 39. Only the first of these stops pays, which makes 124 +
    // 14 = 138.
    for (const int days : {-1, 1, -1, 38}) ComeBackAfter(days);  // the first day, and then one after the last
    EXPECT_EQ(Claim("garden; wait 0.4; key Escape"), 138);
    EXPECT_FALSE(Status());
    // 39 - 36 is day 3, within the thirty and not yet paid. The subscription runs again, so its
    // end depends on the current day and does not erase it.
    ComeBackAfter(-36);
    EXPECT_EQ(Claim("garden; wait 0.4; key Escape"), 152);
    EXPECT_TRUE(Status());
}

TEST_F(SubscriptionsManagerTest, ARewardIsOwedUntilItsDialogHasPaid) {
    Buy();
    Kill();
    // Gems and debt are watched together: a save that held one change without the other would pay
    // twice or not at all.
    const Deed claim{.prepare = "wait 0.4", .act = "click claimButton", .watched = {"Gem"}, .look = Owed};
    ExpectSavedWhole(*this, claim);
    EXPECT_THAT(Play("wallet Gem"), ElementsAre("110"));

    ComeBackAfter(1);
    ExpectSavedWhole(*this, claim);
    EXPECT_THAT(Play("wallet Gem"), ElementsAre("124"));
}

}  // namespace
