/*
 * Packs the game's content twice, once as it is and once with changed tables, and lets one
 * player's saves pass between the two. The fixture's constructor leaves the packings in the
 * backend as the folders old and new; StartWith puts one of them in place and starts the game
 * again. The tests earn or buy something under one content, go on with the other and come back,
 * then compare holdings, event states and offers with what there was before.
 */
#include <filesystem>
#include <map>

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "events/EventsManager.h"
#include "events/pass/BattlePassManager.h"
#include "framework/localization/Locale.h"
#include "game/player/ProfileManager.h"
#include "sales/Sale.h"
#include "sales/SalesManager.h"
#include "tests/player/Holdings.h"
#include "tests/support/BackendTest.h"

// A player may start the game without what was published after it was built: on a slow line, offline, or because the
// publication was taken back. All that they have of it waits then, and is there again with the content that knows it.

using App::AppManager;
using testing::ElementsAre;

namespace {

// The game's own content, and the same with new things, a new currency and a new event, and an offer in another
// version.
struct NewContent : BackendTest {
    NewContent() {
        // Each change names a file, a text in it and what takes its place. New things borrow the
        // view of one the game has, such as Lantern_4, as the media are not packed. test_spring
        // takes the place of festival, so the new content also lacks something that the old one
        // has.
        std::vector<ContentChange> news = {
            {"tables/entities.yaml",
             "\n\nGardenSeats:", "\n  Lantern_5: {rarity: Epic, size: 2x2, view: Lantern_4}\n\nGardenSeats:"},
            {"tables/entities.yaml", "above say\n  all: {mist_remove_force: [0, 1, 5, 20]}",
             "above say\n  all: {mist_remove_force: [0, 1, 5, 20, 60]}"},
            {"tables/entities.yaml", "\n\nKeepers_2:", "\n  Keeper_1_4: {is: great, view: Keeper_1_3}\n\nKeepers_2:"},
            {"tables/entities.yaml", "\n  _Coins:", "\n  TimeChest_9_0: {is: hidden, view: Chest_0}\n  _Coins:"},
            {"tables/currencies.yaml", "", "Acorn: {maxValue: 500}\n"},
            {"tables/market.yaml", "\n  for_bricks:",
             "\n    lighthouse: {price: 1, entities: Lantern_5, refillable_max_quantity: 3}\n\n  for_bricks:"},
            {"tables/market.yaml", "\n  # ---- On no tab",
             "\n    moon_calendar: {price: 5, currency: RealMoney, isSubscription: yes}\n  # ---- On no tab"},
            {"tables/market.yaml", "\n  gem_calendar: {days",
             "\n  moon_calendar: {days: 9, instantFirstReward: gem_calendar_first, everyDayReward: gem_calendar_day}"
             "\n  gem_calendar: {days"},
            {"tables/sales.yaml", "BundleCoins:         {", "BundleCoins: {version: 4, "},
            {"tables/events.yaml", "festival:\n  starts: {action: got_life_force, count: 430}",
             "test_spring:\n  calendar: {startTime: '2020-01-01T00:00:00Z', duration: 9000, announcementDuration: 0}"},
            {"tables/market.yaml", "battle_pass_premium: festival", "battle_pass_premium: test_spring"},
            {"tables/entities.yaml", "experience_event_id: festival", "experience_event_id: test_spring"},
        };
        for (const std::string& language : Orvalib::LanguageNames()) {
            const std::string texts = fmt::format("texts/{}.tsv", language);
            news.push_back({texts, "\nfestival_", "\ntest_spring_"});
            news.push_back({texts, "",
                            "lantern_5_name\tLighthouse\nlantern_5_desc\tFor boats.\nkeeper_1_4_name\tElder\n"
                            "keeper_1_4_desc\tWise.\ntimechest_9_0_name\tTrunk\ntimechest_9_0_desc\tOld.\ncurrency_"
                            "tooltip_title_count_acorn\tAcorns: {0}\nproduct_moon_calendar\tMoon Calendar\n"});
        }
        // Offer puts its packing into bundles, so the first one is moved away before the second is
        // made.
        Offer(news, Packages::AllButMedia);
        rename(backend.path / "bundles", backend.path / "new");
        Offer({});
        rename(backend.path / "bundles", backend.path / "old");
    }

    void StartWith(const char* content, int daysLater = 0) {
        using enum std::filesystem::copy_options;
        // daysLater counts from the moment of leaving. The clock is set between Start and the
        // start command, so the game already begins at the later time; with 0 it keeps the time
        // that Start gave it.
        const UnixMoment left = clocks.unixTime;
        Quit();
        remove_all(backend.path / "bundles");
        copy(backend.path / content, backend.path / "bundles", recursive | copy_symlinks);
        Start();
        if (daysLater > 0) clocks.unixTime = left + daysLater * Orvalib::TimeTools::DAY;
        Play("start; frames 2");
    }

    // Of what the old content lacks, and of the shells.
    static Lines Has() {
        // Counts go by the last word of a name, so what the world and the profile hold of one
        // thing is added up: "thing Lantern_5" counts for Lantern_5. A name without a space stays
        // whole, since npos + 1 is 0.
        std::map<std::string, int> counts;
        for (const Holdings& part : {Holdings::OfWorld(), Holdings::OfProfile()})
            for (const auto [name, count] : part.counts) counts[name.substr(name.rfind(' ') + 1)] += count;
        Lines has;
        for (const char* name : {"Lantern_5", "Keeper_1_4", "Acorn", "test_spring", "chests", "Shell_0"})
            has.push_back(fmt::format("{} {}", name, counts[name]));
        return has;
    }
};

TEST_F(NewContent, WhoHasPaidForAKeeperOfOtherContentGetsItWithThatContent) {
    StartWith("new");
    Play("sweep; spawn Keeper_1_3 0 0; store slow 5; wait 1");
    App::Sale& sale = *Ref(AppManager::sales->GetSale("CreatureUpgrade"));
    sale.SetState({.targetEntityType = "Keeper_1_3"});
    sale.Activate();
    const std::string product = sale.GetProducts().at(0).actualProductId;
    // The store is slowed by 5 and Kill comes 3 frames after the purchase, so the payment is
    // settled in a later start. The old content then runs for longer than that, but does not know
    // Keeper_1_4 and has to leave the purchase to the new one.
    Play(fmt::format("buy {}; store yes; frames 3", product));
    Kill();
    StartWith("old");
    Play("wait 8");
    StartWith("new");
    EXPECT_THAT(Play("wait 8; count Keeper_1_3; count Keeper_1_4; store"),
                ElementsAre("0", "1", "1 paid, 0 unconfirmed"));
}

TEST_F(NewContent, AnEventGoesOnWhenAStartLackedItAndBeginsAnewWhenItWasGone) {
    const auto state = [this] { return Play("wait 0.4; event-state festival").back(); };
    StartWith("old");
    Play("event-qualify festival; away 172800");
    for (int visits = 0; visits < 2; ++visits) {
        EXPECT_EQ(state(), "festival Active");
        StartWith("new", 1);
        StartWith("old", 1);
    }
    // Away for a day at a time, the festival stayed active. This time 30 days pass before its
    // content is back, so it is over and has to be qualified for anew.
    StartWith("new", 1);
    StartWith("old", 30);
    EXPECT_EQ(state(), "festival Inactive");
    Play("event-qualify festival; away 172800");
    EXPECT_EQ(state(), "festival Active");
}

TEST_F(NewContent, AnEventThatHasLeftTheTablesGivesOutWhatWasReachedAndNotTaken) {
    StartWith("old");
    Play("event-qualify festival; away 172800; wait 0.4; event-points festival 300");
    AppManager::battlePass->ApplyPremium("festival");
    AppManager::battlePass->TryClaimReward("festival", 0, false);
    ASSERT_THAT(Play("frames 2; count BattlePassOrb"), ElementsAre("1"));
    StartWith("new", 1);
    // Steps 0, 1 and 2 are reached, with two gifts each. One of these 6 was claimed above, so the
    // start without the festival adds the other 5; the next start must not add them again.
    EXPECT_THAT(Play("count BattlePassOrb"), ElementsAre("6"));
    StartWith("new", 1);
    EXPECT_THAT(Play("count BattlePassOrb"), ElementsAre("6"));

    // The festival itself goes on with its 300 points, but with nothing left to take, or the
    // player would get the gifts twice.
    StartWith("old", 1);
    EXPECT_FALSE(AppManager::battlePass->IsClaimableRewardExist("festival"));
    EXPECT_THAT(Play("wait 0.4; event-state festival; event-points festival"),
                ElementsAre("festival Active", "300 points, stage 2"));
}

TEST_F(NewContent, WaitsInTheSavesWhileTheGameDoesNotKnowIt) {
    StartWith("new");
    Play(
        "sweep; spawn Lantern_5 0 0; spawn Keeper_1_4 0 0; wait 3; pack Orb 0 0 Shell_0,Lantern_5:100%; "
        "twin Lantern_5 0 0; wallet Acorn 77; wallet Coin 100; event-qualify test_spring; event-points test_spring "
        "700; "
        "sale BundleCoins; buy lighthouse; wait 3");
    AppManager::timeChests->AddDeposit(AppManager::timeChests->CreateDeposit(9, 0, false));
    AppManager::subscriptions->OnSubscriptionBought("moon_calendar");
    AppManager::profile->AddRewardEntity("Lantern_5", 2, App::ProfileManager::RewardSource::LevelExtra);
    AppManager::profile->UpdateLevelIsInProgress("level_of_other_content", true);
    AppManager::battlePass->ClaimAllRemainingRewards("test_spring");  // or the next start would give them out
    const std::string look = "product lighthouse; sales; event-state test_spring; count Lantern_5";
    const Lines had = Has(), offered = Play(look);
    EXPECT_THAT(had,
                ElementsAre("Lantern_5 5", "Keeper_1_4 1", "Acorn 77", "test_spring 704", "chests 1", "Shell_0 1"));

    StartWith("old");
    EXPECT_EQ(Holdings::OfWorld().Of("thing Lantern_5"), 0);
    // Playing on makes the game save without knowing the new things, and the second start has to
    // carry on what the first one wrote.
    Play("spawn Shell_0 0 0 9; wait 1; garden; level 1; leave; wait 6");
    StartWith("old");
    // Clears away the shells laid above, so that the count of Shell_0 can match had again.
    Play("sweep Shell_0");
    // The second round shows that coming back does not give anything out again.
    for (int visits = 0; visits < 2; ++visits) {
        StartWith("new");
        EXPECT_EQ(Has(), had);
        EXPECT_EQ(Play(look), offered);
    }
    EXPECT_TRUE(AppManager::subscriptions->IsSubscriptionActive("moon_calendar"));
    EXPECT_TRUE(AppManager::profile->State().levelsMetaData.Find("level_of_other_content")->isInProgress);
}

}  // namespace
