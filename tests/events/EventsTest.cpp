#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "events/EventSystems.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "framework/localization/Locale.h"
#include "framework/utils/TimeTools.h"
#include "game/data/EntityFactory.h"
#include "game/notifications/NotificationManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Holdings.h"
#include "tests/player/Player.h"
#include "tests/support/BackendTest.h"
#include "tests/support/DeedTest.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/tooltips/DynamicTooltip.h"

using namespace App;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const std::string festival = "festival";
BattlePassManager& Pass() { return *AppManager::battlePass; }

// The names of all pictures that the interface and the particles show.
std::set<std::string> ShownPictures() {
    std::set<std::string> names;
    for (const Image* image : Frame::Current().Root().GetInTree<Image>()) names.insert(image->sprite.ToText());
    for (const ParticleSystem* particles : Frame::Current().Root().GetInTree<ParticleSystem>())
        for (const Sprite& sprite : particles->sprites) names.insert("flying " + sprite.ToText());
    return names;
}

struct EventsTest : BackendTest {
    // The event is active, and none of its dialogs is to come.
    void Begin(const std::string& id) {
        Play("start");
        AppManager::events->GetInfo(id).SetDialogShown(EventDialogType::Announcement);
        AppManager::events->GetInfo(id).SetDialogShown(EventDialogType::Start);
        ASSERT_THAT(Play("event-qualify " + id + "; away 172800; wait 0.4; event-state " + id),
                    ElementsAre(id + " Active"));
    }
    // The player comes back when all is over.
    void StayAway() {
        const UnixMoment left = clocks.unixTime;
        Quit();
        Start();
        clocks.unixTime = left + 31 * Orvalib::TimeTools::DAY;
        Play("start; wait 1");
    }
};
using FestivalTest = EventsTest;
using IslandTest = EventsTest;

TEST_F(FestivalTest, PlayEarnsPointsAndTheLadderGivesEachGiftOnce) {
    Begin(festival);
    EXPECT_THAT(AppManager::notificationManager->Queue(),
                Contains(testing::Field(&NotificationSaveInfo::type, NotificationType::BattlePassEnd)));
    EXPECT_THAT(Play("sweep; look -2 -1 4.5; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1; "
                     "spawn ExperienceStar_0 -4 0; wait 0.6; tapcell -4 0; wait 0.3; dragcell -3 0 -2 0; wait 1; "
                     "event-points festival"),
                Contains("26 points, stage 0"));
    EXPECT_THAT(
        Play("wallet Gem 20; click eventWidgets/festival; wait 0.4; click stage0/skipButtonView/skipStageButton; "
             "wallet Gem; wait 0.4; click buttonConfirmation; wallet Gem; event-points festival"),
        ElementsAre("20", "5", "100 points, stage 1"));
    EXPECT_THAT(Play("labels stage1/commonCard/content/count"), ElementsAre("x3"));
    EXPECT_THAT(Play("click stage1/commonCard/content/claimButton; count BattlePassOrb"), ElementsAre("1"));
    EXPECT_FALSE(Pass().TryClaimReward(festival, 1, false));
    EXPECT_FALSE(Pass().TryClaimReward(festival, 2, false));
    EXPECT_FALSE(Pass().TryClaimReward(festival, 1, true));
    Play("click activateButton; wait 0.4; click buyButton; store yes; wait 0.4");
    EXPECT_TRUE(Pass().TryClaimReward(festival, 0, true));
}

TEST_F(FestivalTest, WhoWasAwayOverItsEndGetsAllThatWasReachedAndALateTicketToo) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    Quit();
    Offer({{"tables/events.yaml", "experience: 100,", "experience: 350,"},
           {"tables/events.yaml", "experience: 300,", "experience: 550,"}},
          Packages::AllButMedia);
    StayAway();
    EXPECT_THAT(Play("dialogs"), ElementsAre("BattlePassEndWarningDialog"));
    EXPECT_THAT(Play("key Escape; wait 0.4; key Escape; wait 0.4; event-state festival; count BattlePassOrb"),
                ElementsAre("festival Finished", "3"));
    Pass().ApplyPremium(festival);
    EXPECT_THAT(Play("count BattlePassOrb"), ElementsAre("6"));

    // Stars are among the gifts, and this festival has no more use for them.
    EXPECT_THAT(Play("sweep; look -2 -1 4.5; spawn ExperienceStar_0 -4 0; wait 0.6; tapcell -4 0; wait 0.5; "
                     "count ExperienceStar_0; event-points festival"),
                ElementsAre("ExperienceStar_0 -4 0", "1", "300 points, stage 2"));
}

TEST_F(FestivalTest, GiftsOfATicketBoughtInTheLastDialogAreTakenByHand) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    StayAway();
    Play("key Escape; wait 0.4");
    Pass().ApplyPremium(festival);
    EXPECT_THAT(Play("dialogs; count BattlePassOrb"), ElementsAre("BattlePassProgressDialog", "0"));
    EXPECT_TRUE(Pass().TryClaimReward(festival, 2, true));
}

TEST_F(FestivalTest, WithNothingLeftToTakeItEndsWithOneDialog) {
    Begin(festival);
    Pass().ClaimAllRemainingRewards(festival);
    StayAway();
    EXPECT_THAT(Play("dialogs; click content/button; wait 0.4; event-state festival; count BattlePassOrb"),
                ElementsAre("BattlePassEndDialog", "festival Finished", "1"));
}

TEST_F(EventsTest, TwoThatEndTogetherAreToldOneAfterTheOther) {
    Begin(festival);
    Begin("october");
    Play("wallet Currency_october 3; frames 2");
    StayAway();
    const std::string next = "dialogs; key Escape; wait 0.4; ";
    EXPECT_THAT(Play(next + next + next + next + "event-state festival; event-state october"),
                ElementsAre("BattlePassEndWarningDialog", "BattlePassProgressDialog", "LocationEventEndDialog",
                            "LocationEventExchangeDialog", "festival Finished", "october Finished"));
}

TEST_F(FestivalTest, OnlyTheFirstReadyCardPulses) {
    const auto pulsing = [] {
        Lines cards;
        for (const ClipPlayer* player : Frame::Current().Root().GetInTree<ClipPlayer>())
            if (player->IsPlaying("Pulse")) cards.push_back(player->Object().Path());
        return cards;
    };
    Begin(festival);
    Play("event-points festival 100; click eventWidgets/festival; wait 0.4");
    EXPECT_THAT(pulsing(), ElementsAre(HasSubstr("stage0/commonCard")));
    Play("click stage0/commonCard/content/claimButton; frames 2");
    EXPECT_THAT(pulsing(), ElementsAre(HasSubstr("stage1/commonCard")));
}

TEST_F(FestivalTest, OffersWaitUntilItHasOpenedAndThePlayerHasSeenTheGardenAgain) {
    Play("start; event-qualify festival; away 10; wait 8; key Escape; wait 1; away 172750; wait 1; sale BundleStone");
    ASSERT_THAT(Play("wait 18; dialogs; event-state festival"), ElementsAre("", "festival Announcement"));
    EXPECT_THAT(Play("wait 30; dialogs"), ElementsAre("BattlePassStartDialog"));
    EXPECT_THAT(Play("key Escape; wait 1; key Escape; wait 12; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("wait 6; dialogs"), ElementsAre("BundleStoneSaleDialog"));
}

TEST_F(FestivalTest, TheHintOnPointsGoesWithTheLastStep) {
    Begin(festival);
    const auto hint = Contains(HasSubstr("quests +50"));
    EXPECT_THAT(Play("click eventWidgets/festival; wait 0.4; labels footer"), hint);
    EXPECT_THAT(Play("event-points festival 12500; labels footer"), testing::Not(hint));
}

TEST_F(FestivalTest, PointsThatAreNotEarnedOnTheBoardShowOnItsWidgetAlsoAfterADialog) {
    Begin(festival);
    const auto shows = [](const char* gain) { return Contains(gain); };
    EXPECT_THAT(Play("quest-pass garden_1; wait 0.3; labels eventWidgets"), shows("+50"));
    Play("wait 3; click eventWidgets/festival; wait 0.4");
    AppManager::eventExperience->GainEvent.Raise(100, {}, festival);
    EXPECT_THAT(Play("key Escape; wait 0.6; labels eventWidgets"), shows("+100"));
    Play("wait 3; click questsView/round/button; wait 0.3");
    AppManager::eventExperience->GainEvent.Raise(70, {}, festival);
    EXPECT_THAT(Play("wait 0.3; labels eventWidgets"), testing::Not(shows("+70"))) << "the list of quests hides it";
    EXPECT_THAT(Play("key Escape; wait 0.6; labels eventWidgets"), shows("+70"));
}

TEST_F(FestivalTest, ItIsNotAnnouncedDuringALesson) {
    Play("start; wait 1; event-qualify festival");
    World().SetControllerWhiteList(Game::GameControllerId::Stamina, this);
    EXPECT_THAT(Play("wait 15; dialogs"), ElementsAre(""));
    World().RemoveControllerWhiteList(this);
    EXPECT_THAT(Play("wait 6; dialogs"), ElementsAre("BattlePassAnnouncementDialog"));
}

TEST_F(FestivalTest, WhoLeavesBeforeItIsAnnouncedIsToldOnReturn) {
    const auto isAnnounced = Contains("BattlePassAnnouncementDialog");
    Play("start; wait 1");
    EXPECT_THAT(Play("event-qualify festival; wait 5; level 1; wait 11; dialogs"), testing::Not(isAnnounced));
    EXPECT_THAT(Play("garden; wait 0.4; dialogs"), isAnnounced);
    EXPECT_THAT(Play("key Escape; wait 0.4; garden; wait 11; dialogs"), testing::Not(isAnnounced));
}

// The store delivers again what the game has not confirmed, so the ticket arrives in whichever frame the power fails.
TEST_F(FestivalTest, APaidTicketSurvivesAKill) {
    Play("start");
    const std::string ticket = Pass().GetPremiumProductId(festival);
    bool wasConfirmed = false;
    for (int frames = 0; !wasConfirmed; ++frames) {
        ASSERT_LT(frames, 10);
        Pass().EraseEventProgress(festival);
        wasConfirmed = Play(fmt::format("frames 2; buy {}; store yes; frames {}; store", ticket, frames))
                           .back()
                           .ends_with(" 0 unconfirmed");
        Kill();
        EXPECT_THAT(Play("start; wait 0.2; store"), ElementsAre(fmt::format("{} paid, 0 unconfirmed", frames + 1)));
        EXPECT_TRUE(Pass().IsEventPremium(festival)) << "killed after frame " << frames;
    }
}

TEST_F(EventsTest, KeeperPowerStartsAnEventOnceTheLessonIsOver) {
    options.config = fmt::format(R"({{"backendSecretKey": "{}", "tutorial": true}})", server.secretKey);
    const std::string look = "wait 0.3; event-state festival; event-state october";
    Play("start; unmist; spawn Keeper_8_3 -2 0");  // power 160
    EXPECT_THAT(Play(look), ElementsAre("festival waits", "october waits"));
    EXPECT_THAT(Play("static-flag DragonBookTutorialComplete; " + look),
                ElementsAre("festival Inactive", "october Inactive"));
    Play("spawn Keeper_7_3 -2 1");  // 100 more: enough for the island, not for the festival
    EXPECT_THAT(Play(look), ElementsAre("festival Inactive", "october Announcement"));
}

TEST_F(FestivalTest, TheFinalPayoutSurvivesAKill) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    StayAway();
    Play("key Escape; wait 0.4");
    ExpectSavedWhole(*this, {.name = "Payout", .act = "key Escape", .watched = {"BattlePassOrb"}});
}

TEST_F(FestivalTest, AStartWithoutTheBackendPausesItAndSaysSo) {
    Begin(festival);
    Quit();
    options.offline = true;
    options.backend = {};
    EXPECT_THAT(Play("start; wait 0.1; event-state festival"), ElementsAre("festival Pause"));
    EXPECT_THAT(Play("click eventWidgets/festival; wait 0.4; labels footer"), ElementsAre(HasSubstr("No connection")));
}

TEST_F(IslandTest, OnlyThereDoMergesGiveChestnuts) {
    Play("start");
    const auto mergesInto = [](std::string_view stage) {
        return Game::EntityFactory::Current().GetEntityDescription("Flowerbed_1", stage)->mergeableInto->ToString();
    };
    EXPECT_EQ(mergesInto("event_location_october"), "(Flowerbed_2,Chestnut_0:30%)");
    EXPECT_THAT(mergesInto(""), testing::Not(HasSubstr("Chestnut")));
}

TEST_F(IslandTest, ACollectedChestnutShowsItsWorthAndReachesTheCounter) {
    Begin("october");
    Play(
        "island; wait 0.5; sweep; look -4 -2 4.5; wallet Currency_october 40; spawn Chestnut_0 -4 -2; wait 0.6; "
        "tapcell -4 -2; wait 0.2");
    EXPECT_THAT(Play("labels"), Contains("+1"));
    EXPECT_THAT(Play("wait 2; labels eventCurrency"), ElementsAre("41"));
}

TEST_F(IslandTest, ItsPrizesOpenAtTheStartOfARunAndOnEveryReturnFromTheBackground) {
    Begin("october");
    Quit();
    Start();
    clocks.unixTime = clocks.unixTime + 3 * 86'400'000LL;
    EXPECT_THAT(Play("start; wait 0.5; dialogs"), ElementsAre("LocationEventProgressDialog"));
    EXPECT_THAT(Play("key Escape; wait 0.4; garden; wait 0.4; dialogs"), testing::Not(Contains(HasSubstr("Dialog"))));
    EXPECT_THAT(Play("away 60; press 1000 300; move 900 400; wait 0.4; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("release 900 400; wait 1.2; dialogs"), ElementsAre("LocationEventProgressDialog"));

    // After the end only the warning leads to them.
    Play("key Escape; wait 0.4; wallet Currency_october 32");
    for (int week = 0; week < 3; ++week) Play("away 604800; wait 0.4; key Escape; wait 0.4");
    EXPECT_THAT(Play("away 604800; wait 0.4; dialogs"), testing::Not(ElementsAre("LocationEventProgressDialog")));
}

TEST_F(IslandTest, ItsPrizesDoNotFollowThePlayerIntoALevel) {
    Begin("october");
    EXPECT_THAT(
        Play("click startLevelBtn/button; wait 0.7; away 60; wait 0.4; dialogs; click buttonPlay; wait 3; stage; "
             "dialogs"),
        ElementsAre("LevelMapDialog", "Level level_1", "LevelGoalDialog"));
}

TEST_F(IslandTest, TheWidgetStopsPromisingAPrizeOnceThePlayerHasLooked) {
    Begin("october");
    const auto promise = Contains("Enough for a prize!");
    EXPECT_THAT(Play("wallet Currency_october 10; wait 0.3; labels eventWidgets"), promise);
    EXPECT_THAT(Play("click eventWidgets/october; wait 0.4; key Escape; wait 0.6; labels eventWidgets"),
                testing::Not(promise));
    EXPECT_THAT(Play("wallet Currency_october 11; wait 0.3; labels eventWidgets"), promise);
}

TEST_F(IslandTest, TheTooltipOfTheFirstPrizeStaysOnANarrowScreen) {
    Begin("october");
    Play("screen 1200 900; click eventWidgets/october; wait 0.4; click prize0/tooltipButton; wait 0.3");
    const auto* tooltip = Frame::Current().Root().FirstInTree<UI::NameAndDescriptionTooltip>();
    RectTransform& bubble = *RectTransform::Of(tooltip->Object());
    EXPECT_GE(bubble.ScreenPoint(bubble.LocalRect().min).x, 0);
}

TEST_F(FestivalTest, ATicketWaitsForAFestivalThatIsGone) {
    Begin(festival);
    Play("store slow 5; buy festival_ticket; store yes");
    const auto startWith = [this](const std::vector<ContentChange>& changes) {
        Kill();
        Offer(changes);
        Start();
        return Play("start; wait 1; store");
    };
    EXPECT_THAT(startWith({{"tables/features.yaml", "Events:                     yes", "Events: no"}}),
                ElementsAre("1 paid, 1 unconfirmed"));
    EXPECT_THAT(startWith({}), ElementsAre("1 paid, 0 unconfirmed"));
    EXPECT_TRUE(Pass().IsEventPremium(festival));
}

TEST_F(FestivalTest, PointsAreSavedTogetherWithTheDeedThatEarnedThem) {
    Begin(festival);
    const auto points = [] { return std::to_string(AppManager::eventExperience->GetExperience(festival)); };
    const Deed deeds[] = {
        {.name = "merge",
         .prepare = "sweep; garden; look 0 0; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1; wait 1",
         .act = "dragcell -3 0 -2 0",
         .watched = {"Shell_1"},
         .look = points,
         .seconds = 2},
        {.name = "harvest",
         .prepare = "sweep; garden; look 0 0; spawn HealPlant_3 -3 -2; spawn Keeper_1_1 -3 -1; wait 1",
         .act = "send -3 -2",
         .look = [&] { return fmt::format("{} {}", Holdings::OfWorld().SumOf("thing HealItem"), points()); },
         .seconds = 9},
        {.name = "mist",
         .act = "lift MistGazebo_01",
         .look = [&] { return Play("mists MistGazebo_01").front() + points(); },
         .seconds = 6},
    };
    for (const Deed& deed : deeds) {
        SCOPED_TRACE(deed.name);
        ExpectSavedWhole(*this, deed);
    }
}

TEST_F(IslandTest, ALostConnectionSendsThePlayerHome) {
    Begin("october");
    Play("island; wait 0.5");
    Quit();
    options.offline = true;
    options.backend = {};
    EXPECT_THAT(Play("start; away 1; wait 1; dialogs"), ElementsAre("LocationEventPauseDialog"));
    Play("key Escape; wait 0.4; start");
    EXPECT_TRUE(IsPlayerIn(Game::GameLevelType::Garden));
}

TEST_F(IslandTest, WhoIsOnlineAgainMayStay) {
    Begin("october");
    LiveEvent& event = AppManager::events->GetInfo("october");
    event.SetDialogShown(EventDialogType::LocationInfo);
    const auto goOffline = [&] {
        server.Stop();
        Play("away 1");
        driver->WaitUntil("the event to pause", [&] { return event.IsIn(EventStateId::Pause); });
    };
    const auto goOnline = [&] {
        server.Start();
        driver->WaitUntil("the event to go on", [&] { return !event.IsIn(EventStateId::Pause); });
    };
    Play("island; wait 0.5; click eventWidgets/october; wait 0.4");
    goOffline();
    EXPECT_THAT(Play("wait 0.4; dialogs"), ElementsAre("LocationEventProgressDialog"));
    goOnline();
    EXPECT_THAT(Play("key Escape; wait 0.6; dialogs"), ElementsAre(""));

    goOffline();
    EXPECT_THAT(Play("wait 0.4; dialogs"), ElementsAre("LocationEventPauseDialog"));
    goOnline();
    EXPECT_THAT(Play("wait 0.6; dialogs; stage"), ElementsAre("", HasSubstr("october")));
}

TEST_F(IslandTest, ARefundTakesThePrizeBack) {
    Play("start; island; wait 0.2; wallet Currency_october 10");
    PurchaseManager& purchases = *AppManager::purchaseManager;
    const Subscription refund =
        purchases.PurchaseSuccessEvent.Subscribe([&](IProduct& prize) { purchases.RefundProduct(prize); });
    EXPECT_THAT(Play("event-prize october 0; wallet Currency_october"), Contains("10"));
    EXPECT_EQ(AppManager::locationEventShopRewardsManager->GetProductsBoughtAmount("october"), 0);
    EXPECT_THAT(Play("leave; start; count LocationEventOrb"), ElementsAre("0"));
}

TEST_F(IslandTest, BuyingOutTheShopGivesEveryPrizeAndEveryProgressReward) {
    Begin("october");
    Play("island; wait 0.2; wallet Currency_october 3; event-prize october 0; wallet Currency_october 1000");
    for (int prize = 0; prize < 16; ++prize)
        for (int time = 0; time < 4; ++time) Play(fmt::format("event-prize october {}", prize));
    EXPECT_THAT(Play("wallet Currency_october"), ElementsAre("224"));
    EXPECT_THAT(Play("click market/button; wait 0.4; labels cloud_1_level"), testing::Not(testing::IsEmpty()));
    EXPECT_THAT(Play("key Escape; leave; start; count LocationEventOrb"), ElementsAre("34"));  // 26, and 8 things
    EXPECT_THAT(Play("away 60; wait 0.4; dialogs"), ElementsAre(""));
}

TEST_F(IslandTest, CoinsThatWereExchangedOnTheIslandSurviveAKill) {
    Begin("october");
    Play("island; wait 0.2; wallet Currency_october 3; frames 2");
    StayAway();
    EXPECT_THAT(Play("wait 2.5; dialogs; key Escape; wait 0.4; labels coinsAmount"),
                ElementsAre("LocationEventEndDialog", "15"));
    const Deed exchange{.name = "Exchange",
                        .act = "key Escape; wait 0.2; start",
                        .watched = {"Currency_october", "LocationEventOrb"},
                        .seconds = 0.2};
    ExpectSavedWhole(*this, exchange);
}

TEST_F(IslandTest, WhoLacksOnlyAPrizeThatLeavesTheShopGetsTheGrandGift) {
    Begin("october");
    Play("wallet Currency_october 2000");
    for (int prize = 0; prize < 15; ++prize)
        for (int time = 0; time < 3; ++time) Play(fmt::format("event-prize october {}", prize));
    Play("frames 2");
    const int orbs = std::stoi(Play("count LocationEventOrb").back());
    Quit();
    Offer({{"tables/events.yaml", "  - {dropFormula: Keeper_7_1, prices: [90]}\n", ""}}, Packages::AllButMedia);
    for (int start = 0; start < 2; ++start) {
        Start();
        EXPECT_EQ(std::stoi(Play("start; wait 1; count LocationEventOrb").back()), orbs + 1);
        Quit();
    }
}

TEST_F(IslandTest, WhatIsReachedBecauseTheShopLosesPrizesIsGivenOnce) {
    Begin("october");
    Play("wallet Currency_october 2000");
    for (const int prize : {0, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13})
        for (int time = 0; time < 3; ++time) Play(fmt::format("event-prize october {}", prize));
    Play("frames 2");
    int orbs = std::stoi(Play("count LocationEventOrb").back());
    std::vector<ContentChange> changes;
    for (const auto& [prizes, gifts, days] :
         {std::tuple(std::vector{"Coin_3, prices: [6, 9, 12]", "HealItem_3, prices: [8, 12, 16]",
                                 "Gem_1, prices: [25, 35, 45]"},
                     2, 0),
          {{"Statue_3, prices: [70]", "Keeper_7_1, prices: [90]"}, 1, 31}}) {
        for (const char* prize : prizes)
            changes.push_back({"tables/events.yaml", fmt::format("  - {{dropFormula: {}}}\n", prize), ""});
        Quit();
        Offer(changes, Packages::AllButMedia);
        orbs += gifts;
        const UnixMoment left = clocks.unixTime;
        for (int start = 0; start < 2; ++start) {
            Start();
            clocks.unixTime = left + days * Orvalib::TimeTools::DAY;
            EXPECT_EQ(std::stoi(Play("start; wait 1; count LocationEventOrb").back()), orbs) << days;
            Quit();
        }
    }
}

TEST_F(IslandTest, UnopenedChestsAndTheWorthOfWhatLiesThereComeHomeAtTheEnd) {
    Begin("october");
    Play(
        "island; wait 0.2; wallet Gem 100; buy event_chest_1; wait 2; buy event_chest_2; wait 2; "
        "tapthing LocationEventOrb; wait 2; spawn Chestnut_2 -4 -2 2; pack Orb -4 0 Chestnut_2; leave; start; wait "
        "0.4");
    EXPECT_THAT(Play("count LocationEventOrb"), ElementsAre("0"));
    StayAway();
    Play("wait 2.5; key Escape; wait 0.4; key Escape; wait 1");
    const Deed homecoming{
        .name = "Homecoming", .act = "garden; wait 1", .watched = {"Currency_october"}, .look = [this] {
            return fmt::format("{}", fmt::join(Play("holds LocationEventOrb"), "; "));
        }};
    ExpectSavedWhole(*this, homecoming);
    for (int visit = 0; visit < 2; ++visit)
        EXPECT_THAT(
            Play("garden; wait 1; holds LocationEventOrb"),
            ElementsAre(testing::AllOf(HasSubstr("IslandChest_1"), HasSubstr("IslandChest_2")), HasSubstr("CoinPile")));
    EXPECT_THAT(Play("wallet Currency_october 12; garden; wait 1; wallet Currency_october; count LocationEventOrb"),
                ElementsAre("0", "3"));  // chestnuts from the chests become coins
}

// Copies the texts that begin with one of the keys, under the id of another event.
void CopyTexts(std::vector<ContentChange>& changes, const std::string& id, const std::string& newId,
               const std::vector<std::string_view>& keys) {
    for (const std::string& language : Orvalib::LanguageNames()) {
        const std::string file = fmt::format("texts/{}.tsv", language);
        const std::string texts = ReadFile(ProjectFolder() / "content" / file);
        std::string copies;
        for (const std::string_view line : Split(texts, '\n'))
            if (std::ranges::any_of(keys, [&](std::string_view key) { return line.starts_with(key); }))
                copies += ReplaceAll(line, id, newId) + '\n';
        changes.push_back({file, "", copies});
    }
}

// The rows of the shipped event, with the line break before them.
std::string TableOf(const std::string& event) {
    const std::string events = ReadFile(ProjectFolder() / "content/tables/events.yaml");
    const std::size_t begin = events.find(fmt::format("\n{}:", event));
    std::size_t end = begin;
    do end = events.find('\n', end + 1);
    while (end != events.npos && (events[end + 1] == ' ' || events[end + 1] == '\n'));
    return events.substr(begin, end - begin);
}

// A festival beside the first, made as content/README.md tells, but without conditions or announcement.
std::vector<ContentChange> NewFestival(const std::string& id) {
    const std::string shipped = TableOf(festival);
    const std::string copy =
        ReplaceAll(shipped, FindLike(shipped, "festival:\n  starts: {action: got_life_force, count: 430}"),
                   id + ":\n  calendar: {startTime: '2020-01-01T00:00:00Z', duration: 9000, announcementDuration: 0}");
    std::vector<ContentChange> changes = {
        {"tables/events.yaml", "", ReplaceAll(copy, "freeReward: HealItem_2*2", "freeReward: Crystal_1")},
        {"tables/market.yaml", "    festival_ticket: ",
         fmt::format(
             "    {0}_ticket: {{price: 5, currency: RealMoney, battle_pass_premium: {0}}}\n    festival_ticket: ",
             id)}};
    CopyTexts(changes, "festival", id, {"festival_", "product_festival_ticket"});
    return changes;
}

TEST_F(EventsTest, ANewFestivalComesWithoutANewBuildAndGetsThePointsOfStars) {
    std::vector<ContentChange> news = NewFestival("test_spring");
    news.push_back({"texts/en.tsv", "test_spring_battle_pass_start_title\tThe test_spring is open!",
                    "test_spring_battle_pass_start_title\tSpring is here!"});
    Offer(news, Packages::AllButMedia);
    EXPECT_THAT(Play("start; event-qualify test_spring; wait 0.5; labels ribbon"), ElementsAre("Spring is here!"));
    EXPECT_EQ(Pass().Stages("test_spring").front().Preview(false), Game::EntityType("Crystal_1"));
    EXPECT_THAT(Play("key Escape; wait 1; key Escape; wait 1; sweep; look -2 -1 4.5; spawn ExperienceStar_0 -4 0; "
                     "wait 0.6; tapcell -4 0; wait 0.3; event-points test_spring"),
                Contains(testing::AllOf(HasSubstr(" points, stage 0"), testing::Not(testing::StartsWith("0 ")))));
}

TEST_F(EventsTest, WhatWasReachedAndBoughtOutlivesAChangeOfTheTables) {
    Begin(festival);
    Play("event-points festival 650; wallet Currency_october 100; event-prize october 0; event-prize october 1");
    Pass().ApplyPremium(festival);
    for (const int stage : {0, 1, 2}) Pass().TryClaimReward(festival, stage, false);
    Play("frames 2");
    Quit();
    Offer({{"tables/events.yaml", "experience: 600,", "experience: 900,"},
           {"tables/events.yaml", "    - {experience: 100,",
            "    - {experience: 50, freeReward: Crystal_1, premiumReward: Crystal_2}\n    - {experience: 100,"},
           {"tables/events.yaml", "  - {dropFormula: Cloud_1,",
            "  - {dropFormula: Crystal_1, prices: [5]}\n"
            "  - {dropFormula: Cloud_1,"}},
          Packages::AllButMedia);
    Start();
    Play("start; wait 0.4");
    Lines open;
    for (int stage = 0; stage < 6; ++stage)
        open.push_back(
            fmt::format("{}{}", Pass().CanClaim(festival, stage, false), Pass().CanClaim(festival, stage, true)));
    EXPECT_THAT(open, ElementsAre("falsetrue", "truetrue", "falsetrue", "falsetrue", "truetrue", "falsefalse"));
    const LocationEventShopRewardsManager& shop = *AppManager::locationEventShopRewardsManager;
    std::vector<int> bought;
    for (const auto* prize : shop.GetShopProducts("october")) bought.push_back(shop.GetBoughtCount(*prize));
    bought.resize(4);
    EXPECT_THAT(bought, ElementsAre(0, 1, 1, 0));
}

TEST_F(FestivalTest, StepsThatChangePlacesGiveNothingTwiceAndNothingThatIsNotReached) {
    Begin(festival);
    Play("event-points festival 650");
    Pass().ApplyPremium(festival);
    Pass().ClaimAllRemainingRewards(festival);
    Play("frames 2");
    const std::string table = "tables/events.yaml", second = "freeReward: Coin_2*3, premiumReward: Coin_4}",
                      later = "freeReward: Crystal_2, premiumReward: Crystal_3}", next = "    - {experience: 9000";
    const std::vector<ContentChange> two{{table, later, "later"}, {table, second, later}, {table, "later", second}},
        one{{table, "    - {experience: 100, " + second + "\n", ""},
            {table, next, "    - {experience: 8900, " + second + "\n" + next}};
    for (const auto& [changes, stage] : {std::pair(two, 3), {{}, 3}, {one, 2}}) {
        Quit();
        Offer(changes, changes.empty() ? Packages::TextsAndSettings : Packages::AllButMedia);
        Start();
        Play("start; wait 0.4");
        EXPECT_FALSE(Pass().IsClaimableRewardExist(festival));
        EXPECT_EQ(Pass().GetCurrentStage(festival), stage);
    }
}

TEST_F(EventsTest, AGiftThatWasReachedComesOnceAlsoWhenItsStageIsGoneForAWhile) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    const std::vector<ContentChange> withoutStage = {
        {"tables/events.yaml", "    - {experience: 100, freeReward: Coin_2*3, premiumReward: Coin_4}\n", ""}};
    for (const auto& changes : {withoutStage, withoutStage, {}}) {
        Quit();
        Offer(changes, Packages::AllButMedia);
        Start();
        EXPECT_THAT(Play("start; wait 1; count BattlePassOrb"), ElementsAre("1"));
        EXPECT_TRUE(Pass().CanClaim(festival, 0, false));
        EXPECT_FALSE(Pass().CanClaim(festival, changes.empty() ? 1 : 2, false));
    }
}

TEST_F(EventsTest, AFestivalThatIsPutOffWaitsWithAllThatWasReached) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    const ContentChange later{"tables/events.yaml", "\nfestival:\n",
                              "\nfestival:\n  calendar: {startTime: '2026-05-08T00:00:00Z', duration: 28}\n"};
    Quit();
    Offer({later}, Packages::AllButMedia);
    for (const auto& [day, state, widgets] : {std::tuple(3, "festival Pause", 0), {5, "festival Active", 1}}) {
        Quit();
        Start();
        clocks.unixTime = Frame::virtualStart + day * Orvalib::TimeTools::DAY;
        EXPECT_THAT(Play("start; wait 1; event-state festival; count BattlePassOrb"), ElementsAre(state, "0"));
        EXPECT_EQ(Player::Find("eventWidgets/festival") != nullptr, widgets);
    }
    EXPECT_TRUE(Pass().CanClaim(festival, 2, false));
}

TEST_F(FestivalTest, WhileEventsAreSwitchedOffItsTimeRunsOnAndWhatWasReachedIsGiven) {
    Begin(festival);
    Play("event-points festival 300; frames 2");
    const auto startWith = [this](const std::vector<ContentChange>& changes) {
        const UnixMoment left = clocks.unixTime;
        Quit();
        Offer(changes);
        Start();
        clocks.unixTime = left + 5 * Orvalib::TimeTools::DAY;
        return Play("start; wait 1; event-state; count BattlePassOrb");
    };
    EXPECT_THAT(startWith({{"tables/features.yaml", "Events:                     yes", "Events: no"}}),
                ElementsAre("3"));
    EXPECT_THAT(startWith({}), Contains("festival Active"));
    EXPECT_EQ(AppManager::events->GetInfo(festival).Countdown() / Orvalib::TimeTools::DAY, 28 - 2 * 5 - 1);
}

TEST_F(EventsTest, FiveAtOnceStandClearOfEachOtherAndOfTheOtherButtons) {
    std::vector<ContentChange> changes;
    for (const char* id : {"test_spring", "test_summer", "test_winter"})
        for (ContentChange& change : NewFestival(id)) changes.push_back(std::move(change));
    Offer(changes, Packages::AllButMedia);
    Play("start; chest 1; chest 2");
    for (const auto& event : AppManager::events->GetEventInfos()) {
        for (const auto dialog : {EventDialogType::Announcement, EventDialogType::Start}) event->SetDialogShown(dialog);
        event->SetStartConditionsSuccessful();
    }
    for (int dialog = 0; dialog < 4; ++dialog) {
        Play("wait 0.6");
        AppManager::dialogManager->HideAll();
    }
    auto shown = AppManager::events->GetEventInfos() |
                 std::views::filter([](const auto& event) { return event->IsWidgetNeeded(); });
    ASSERT_GE(std::ranges::distance(shown), 3) << "the festivals of this test";
    for (const char* screen : {"1600 900", "900 1600", "1200 900", "1600 900 80 40 80 0", "900 1600 0 60 0 90"}) {
        Play(fmt::format("screen {}; wait 0.6", screen));
        for (const auto& event : shown) {
            SceneObject* widget = Player::Find("eventWidgets/" + event->GetId());
            ASSERT_TRUE(widget) << event->GetId();
            RectTransform& place = RectTransform::Require(*widget);
            const Rect area = place.LocalRect();
            for (const Vector2 side :
                 {Vector2(0.5f, 0.05f), Vector2(0.5f, 0.95f), Vector2(0.2f, 0.5f), Vector2(0.8f, 0.5f)}) {
                const SceneObject* touched =
                    Canvases::Current().ObjectAt(place.ScreenPoint(area.min + side * area.Size()));
                EXPECT_TRUE(touched && IsWithin(*touched, *widget))
                    << screen << ": " << event->GetId() << " lies under " << (touched ? touched->Path() : "the board");
            }
        }
    }
}

// A second island beside the first, made as content/README.md tells.
std::vector<ContentChange> WinterIsland() {
    const std::filesystem::path content = ProjectFolder() / "content";
    std::vector<ContentChange> changes = {
        {"tables/events.yaml", "", R"(
test_winter:
  calendar: {startTime: '2020-01-01T00:00:00Z', duration: 9000, announcementDuration: 0}
  art: {currency: ui-icon-bell, some: Shell_1, heap: Shell_2, island: ui-event-island, sea: ui-event-scene,
        ornament: fx-sparkle, trader: ui-event-squirrel}
  common: {products: [cloud_1_level]}
  shop: [{dropFormula: Crystal_1, prices: [1]}]
)"},
        {"tables/currencies.yaml", "", "Currency_test_winter: {exchangeCurrency: Coin, exchangePrice: 2}\n"},
        {"tables/levels.yaml", "",
         "\nisland_test_winter: {event_id: test_winter, wind: AmberWind, title: test_winter_widget_title, description: "
         "test_winter_widget_title}\n"},
        {"worlds/island_test_winter.txt", "", ReadFile(content / "worlds/event_location_october.txt")},
        {"tables/overrides.yaml", "",
         "\nisland_test_winter:\n  Shell_0: {currency_source_type: Currency_test_winter, currency_source_amount: "
         "1}\n"}};
    CopyTexts(changes, "october", "test_winter", {"october_", "currency_tooltip_title_count_currency_october"});
    return changes;
}

TEST_F(EventsTest, ASecondIslandComesFromTheBackendWithItsOwnCurrency) {
    Offer(WinterIsland(), Packages::AllButMedia);
    const auto ownIconOnly = testing::AllOf(Contains("ui-icon-bell"), testing::Not(Contains(HasSubstr("hestnut"))));
    Play("start; event-qualify test_winter; wait 0.5; click eventWidgets/test_winter; wait 0.4");
    EXPECT_THAT(ShownPictures(), ownIconOnly);

    Play(
        "click buttonView; wait 1; start; sweep; look -4 -2 4.5; spawn Shell_0 -4 -2; wait 0.6; tapcell -4 -2; wait "
        "0.2");
    EXPECT_THAT(ShownPictures(), testing::AllOf(ownIconOnly, Contains("flying ui-icon-bell")));
    EXPECT_THAT(Play("wait 2; labels eventCurrency"), ElementsAre("1"));
    EXPECT_THAT(Play("click eventWidgets/test_winter; wait 0.4; click prize0/buyButton; key Escape; leave; start; "
                     "holds LocationEventOrb"),
                Contains(HasSubstr("Crystal_1")));
}

TEST_F(EventsTest, WhoIsOnAnIslandWhoseEventIsTakenAwayComesHomeWithWhatWasPaid) {
    Begin("october");
    Play("key Escape; wait 0.4; island october; wait 1; wallet Gem 100; buy event_chest_1; wait 2");
    Quit();
    Offer({{"tables/events.yaml", TableOf("october"), "\n"}}, Packages::AllButMedia);
    Start();
    EXPECT_THAT(Play("start; event-state"), testing::Not(Contains(HasSubstr("october"))));
    EXPECT_THAT(Play("stage"), ElementsAre(HasSubstr("Garden")));
    StayAway();
    EXPECT_THAT(Play("holds LocationEventOrb"), ElementsAre(HasSubstr("IslandChest_1")));
}

TEST_F(IslandTest, WhoIsThereWhenEventsAreSwitchedOffComesHomeAndFindsAllThereLater) {
    Begin("october");
    Play("key Escape; wait 0.4; island; wait 1; wallet Currency_october 30; spawn Crystal_3 -4 -2; wait 1");
    const ContentChange off{"tables/features.yaml", "Events:                     yes", "Events: no"};
    const ContentChange gone{"tables/events.yaml", TableOf("october"), "\n"};
    for (const auto& change : {off, gone, off, off}) {
        const UnixMoment left = clocks.unixTime;
        Quit();
        Offer({change}, change.file == gone.file ? Packages::AllButMedia : Packages::TextsAndSettings);
        Start();
        clocks.unixTime = left + Orvalib::TimeTools::DAY;
        EXPECT_THAT(Play("start; wait 1; stage; wallet Currency_october"), ElementsAre(HasSubstr("Garden"), "30"));
    }
    Quit();
    Offer({});
    Start();
    EXPECT_THAT(Play("start; wait 1; event-state october; wallet Currency_october; island; count Crystal_3"),
                ElementsAre("october Active", "30", "1"));
}

const Deed deeds[] = {
    {.name = "FestivalGift",
     .act = [](GameTest&) { Pass().TryClaimReward(festival, 0, false); },
     .watched = {"BattlePassOrb"},
     .look = [] { return std::to_string(Pass().IsClaimableRewardExist(festival)); }},
    {.name = "FestivalSkip",
     .prepare = "wallet Gem 20",
     .act = [](GameTest&) { Pass().TrySkipStage(festival, 0); },
     .watched = {"Gem"},
     .look = [] { return std::to_string(Pass().GetCurrentStage(festival)); }},
    {.name = "IslandPrize",
     .prepare = "wallet Currency_october 10",
     .act = "event-prize october 0",
     .watched = {"Currency_october", "LocationEventOrb"}},
};
INSTANTIATE_TEST_SUITE_P(Events, DeedTest, testing::ValuesIn(deeds), Deed::Name);

}  // namespace
