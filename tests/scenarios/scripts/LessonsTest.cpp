// The lessons that come after the first ten minutes, or beside them. Each is played with all others counted as
// complete.
#include "app/assets/ResourcesProvider.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/designs/LevelFactory.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/keepers/rest/WakeUpProducts.h"
#include "game/land/HealPowerController.h"
#include "game/land/storage/StorehouseController.h"
#include "levels/StartLevelManager.h"
#include "services/mail/LetterBuilder.h"
#include "services/mail/MailManager.h"
#include "services/rating/AppRaterManager.h"
#include "tests/player/skills/Beginner.h"
#include "tests/scenarios/scripts/LessonTest.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using UI::HudViewId;

namespace {

struct LessonsTest : LessonTest {
    void BeginWithOnly(std::string_view lessons, std::string_view set = "goals") {
        setUp = fmt::format("tutorial-set {}; tutorial-only {}", set, lessons);
        Begin();
    }
    // As the map does, with the level's greeting.
    void Enter(std::string_view level) {
        AppManager::instance->LoadLevel(*ResourcesProvider::LevelFactory->TryGetLevel(level));
        Play("start");
    }
    // Wins the running level, and gives the lessons that were completed in it.
    Lines Win() {
        Lines completed;
        const Subscription hearing = World().gameScenarioController->ScenarioCompleteEvent.Subscribe(
            [&](const std::string& name) { completed.push_back(name); });
        const Ref level = GameStageController::current;
        PlayUntil("the level is over", [&] { return GameStageController::current != level.Get(); });
        return completed;
    }
    void Wait(double seconds) { Player(*driver).Wait(seconds); }

    static UI::HudController& Hud() { return *UI::BaseGameUI::Current()->hud; }
    static bool HasArrow(HudViewId view) { return Hud().GetViewEffects(view).at(0)->ArrowPointer(); }
};

// ---- Levels ----

struct LevelsBeforeTheGardenTest : LessonsTest, testing::WithParamInterface<std::string_view> {};

TEST_P(LevelsBeforeTheGardenTest, EachLessonIsOverWhenItsLevelIs) {
    Lines levels;
    for (int number = 1; number <= 6; ++number) levels.push_back(fmt::format("before_garden_level_{}", number));
    BeginWithOnly(fmt::format("WikiTutorial {}", fmt::join(levels, " ")), GetParam());
    Enter(levels.front());
    for (const std::string& level : levels) EXPECT_THAT(Win(), ElementsAre(level));
    EXPECT_TRUE(IsComplete("WikiTutorial"));
}

TEST_P(LevelsBeforeTheGardenTest, TheLessonOnDewEndsInTheAlbumAlsoForWhoDoesEverythingAhead) {
    constexpr char level[] = "before_garden_level_4";
    BeginWithOnly(level, GetParam());
    Enter(level);
    PlayUntil("an arrow at the drop", [] { return IsPointedAt("HealItem_0"); });
    Play("spawn Flowerbed_4 -1 -1; tapthing HealItem_1; wait 3");
    EXPECT_THAT(Win(), ElementsAre(level));
}

INSTANTIATE_TEST_SUITE_P(Sets, LevelsBeforeTheGardenTest,
                         testing::Values("levels_before_garden", "levels_before_garden_v2"));

TEST_F(LessonsTest, TheFirstLevelSurvivesARestartAtEveryStep) {
    restarts = true;
    BeginWithOnly("level_1 RewardsDialogTutorial");
    for (int step = 0; step < 12; Restart()) {
        PlayUntil("the level", [] { return StepOf("level_1") >= 0; });
        PlayUntil("its next step", [&] { return StepOf("level_1") > step; });
        step = StepOf("level_1");
    }
    PlayUntil("it is won", [] { return AppManager::profile->LevelsProgress() == 1; });
}

// The player gives up when it has had nothing to do for 45 seconds.
TEST_F(LessonsTest, ABeginnerWinsTheFirstLevelWithinFiveMinutes) {
    for (const auto habit : {Beginner::TapsDew, Beginner::MergesDew, Beginner::OnlyFollowsTheHand}) {
        BeginWithOnly("level_1");
        Play("level 1");
        Player player(*driver, habit);
        MakeBeginner(player, habit);
        player.Memory<LevelWish>().mostTries = 1;
        player.PlayUntil("the level is won", [] { return GameStageController::current->IsComplete(); }, 300);
        Quit();
        std::filesystem::remove_all(options.data);
    }
}

TEST_F(LessonsTest, TheHandLeadsToTheGoalOfTheFirstLevelOnceNoLandNeedsDew) {
    BeginWithOnly("level_1");
    Play("level 1");
    PlayUntil("an arrow that leads on", [] { return StepOf("level_1") == 11 && !IsPointedAt("HealItem_1"); });
    World().healPowerController->ForceHealAllCells();
    Play("wait 3; sweep Flowerbed_1; spawn HealItem_1 0 0; spawn LifeSpring_0 0 0 3; wait 2");
    EXPECT_FALSE(IsPointedAt("HealItem_1"));
    EXPECT_TRUE(IsPointedAt("LifeSpring_0"));
}

TEST_F(LessonsTest, EachRewardOfTheFirstLevelComesIntoViewWhenItIsNext) {
    for (const char* screen : {"1200 900", "1200 1600"}) {
        BeginWithOnly("RewardsDialogTutorial");
        Play(fmt::format("screen {}; level level_1; quest-done star_1; quest-done star_2; quest-done main", screen));
        Play("wait 8; key Escape; wait 1; key Escape; wait 4");
        for (int card = 1; card <= 4; ++card) Play(fmt::format("click card{}/body/buy; wait 0.6", card));
        Play("click submit; wait 1");
        EXPECT_THAT(Play("dialogs"), ElementsAre("")) << screen;
        Quit();
        std::filesystem::remove_all(options.data);
    }
}

TEST_F(LessonsTest, TheSecondAndThirdLevelAreTaughtUntilTheyAreWon) {
    BeginWithOnly("level_2 LevelTutorial_2_arrows level_3 TutorialLogger");
    Play("profile LevelsProgress 1; unmist MistGazebo_01; frames 2; events tutorial_dialog_finish_level_2");
    Enter("level_2");
    EXPECT_THAT(Win(), testing::UnorderedElementsAre("level_2", "LevelTutorial_2_arrows"));
    EXPECT_THAT(Play("frames 5"), ElementsAre(HasSubstr("finish_level_2")));
    Enter("level_3");
    EXPECT_THAT(Win(), ElementsAre("level_3"));
    Enter("level_3");
    EXPECT_FALSE(Find("level_3"));
}

TEST_F(LessonsTest, AdviceForALevelWaitsForTheHandAndNeverComesOnceTheLevelIsWon) {
    const auto reachIt = [this] { Play("level 1; wait 2; tapcell 0 0; spawn LifeSpring_1 0 0"); };
    BeginWithOnly("level_stars");
    reachIt();
    EXPECT_THAT(Play("wait 0.7; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("wait 0.5; dialogs"), ElementsAre("Narrative"));
    reachIt();
    EXPECT_THAT(Play("quest-done main; wait 2; dialogs"), Not(Contains(HasSubstr("Narrative"))));
    Enter("level_1");
    EXPECT_FALSE(Find("level_stars"));
}

TEST_F(LessonsTest, SleepingKeepersSuggestLevelsOnlyOnceTheirLessonHasBegun) {
    const std::pair<const char*, const char*> cases[] = {
        {"UnlockLevelsTutorial MarketTutorial_2", "All keepers are asleep"},
        {"UnlockLevelsTutorial", "Keepers are asleep. Time for a level!"}};
    for (const auto& [lessons, message] : cases) {
        BeginWithOnly(lessons, "balance_md");
        Play("profile LevelsProgress 1; frames 5");
        World().staminaController->AllFellAsleepEvent.Raise();
        EXPECT_THAT(Play("wait 0.5; labels"), Contains(message));
        Quit();
        std::filesystem::remove_all(options.data);
    }
}

TEST_F(LessonsTest, TheLessonOnQuestsEndsForWhomItsQuestWasRewardedLongAgo) {
    BeginWithOnly("QuestTutorial");
    Play("quest-pass garden_1 1; static-flag GardenQuestsAvailable; wait 2");
    EXPECT_TRUE(IsComplete("QuestTutorial"));
}

TEST_F(LessonsTest, AQuestThatAsksForALevelOpensThemThoughKeepersAreAwake) {
    BeginWithOnly("UnlockLevelsTutorial");
    Play("spawn Keeper_1_1 -4 -1; quest-pass garden_1 3; wait 3");
    EXPECT_EQ(StepOf("UnlockLevelsTutorial"), 0);
    Play("quest-pass garden_1");
    Finish("UnlockLevelsTutorial");
}

TEST_F(LessonsTest, WhileAllSleepAnArrowAtTheLevelsComesAndGoes) {
    BeginWithOnly("PleasePlayLevelsWhileAllYourDragonsAreSleeping", "regularBalance");
    Play("spawn CreatureHome_0 -5 -2; spawn Keeper_1_1 -4 -1; profile LevelsProgress 1; garden; tire");
    driver->WaitUntil("the arrow", [] { return HasArrow(HudViewId::LevelStartBtn); }, 30);
    for (const auto [seconds, shown] : {std::pair{9, true}, {2, false}, {28, false}, {2, true}}) {
        Wait(seconds);
        EXPECT_EQ(HasArrow(HudViewId::LevelStartBtn), shown);
    }
    Play("wake; wait 0.5");
    EXPECT_FALSE(HasArrow(HudViewId::LevelStartBtn));
}

TEST_F(LessonsTest, TheFirstMapShowsWhatALevelGivesAlsoAfterARestart) {
    restarts = true;
    BeginWithOnly("UnlockLevelsTutorial");
    Play("spawn CreatureHome_0 -5 -2; spawn Keeper_1_1 -4 -1; tire");
    PlayUntil("an arrow at the levels", [] { return HasArrow(HudViewId::LevelStartBtn); });
    Restart();
    bool highlights = false;
    const Subscription opening = AppManager::startLevelManager->ShowDialogEvent.Subscribe(
        [&](const LevelMapDialogSettings& map) { highlights = map.cardsListSettings.has_value(); });
    Play("wait 0.5; click startLevelBtn/button");
    EXPECT_TRUE(highlights);
}

TEST_F(LessonsTest, AfterAnEarlyLevelAnArrowShowsTheBestDewPlant) {
    BeginWithOnly("HarvestHealPlantTutorial");
    Play("profile LevelsProgress 2; spawn Keeper_1_1 -4 -1; spawn HealPlant_4 -2 -1; level 3; leave; wait 0.3");
    EXPECT_TRUE(IsPointedAt("HealPlant_4"));
    PlayUntil("it is harvested", [] { return !IsPointedAt("HealPlant_4"); }, 30);
}

TEST_F(LessonsTest, TheArrowAtTheFirstRewardStaysWhenThatOfAnotherLessonGoes) {
    BeginWithOnly("QuestTutorial");
    Play("static-flag GardenQuestsAvailable; spawn Keeper_1_1 -2 -1; wait 1");
    Hud().ShowArrow(HudViewId::Market, this, ArrowType::ArrowSpendCoins);
    Hud().RemoveArrow(this);
    EXPECT_TRUE(HasArrow(HudViewId::Quests));
    Finish("QuestTutorial");
    EXPECT_FALSE(HasArrow(HudViewId::Quests));
}

// ---- The market ----

TEST_F(LessonsTest, WhoPaysToWakeAKeeperNeedNotSeeAllAsleep) {
    BeginWithOnly("MarketTutorial_2");
    Play("spawn CreatureHome_0 -5 -2; spawn Keeper_2_1 -4 -1; spawn Keeper_2_1 -3 -1; wait 1");
    const int waiting = StepOf("MarketTutorial_2");
    RestController& homes = *World().Get<RestController>();
    const Subscription paying = homes.WakeUpOfferEvent.Subscribe([](const WakeUpOffer& offer) {
        AppManager::purchaseManager->BuyProduct(std::make_shared<WakeUpProduct>(offer));
    });
    GameEntity& sleeper = *World().contentLayer->GetEntities("Keeper_2_1").front();
    sleeper.Get<HasStamina>()->current = 0;
    driver->WaitUntil("it is in bed", [&] { return homes.IsInRestPlace(sleeper); }, 30);
    EXPECT_EQ(StepOf("MarketTutorial_2"), waiting);
    homes.RequestWakeUp(*homes.FindHomeOf(sleeper.id));
    Play("wait 1");
    EXPECT_GT(StepOf("MarketTutorial_2"), waiting);
}

TEST_F(LessonsTest, AFullPurseLeadsToTheEggsUntilTheMarketHasBeenSeen) {
    BeginWithOnly("CoinFilledTutorial", "balance_md");
    Play("quest-pass garden_1; spawn Coin_4 -2 -1; wait 0.6; tapthing Coin_4");
    Wait(3);
    EXPECT_TRUE(HasArrow(HudViewId::Market));
    Play("level 3");
    EXPECT_EQ(AppManager::marketManager->filters.Composed(), MarketTabId::All) << "other stages sell other things";
    EXPECT_THAT(Play("leave; wait 0.5; labels market"), Contains(HasSubstr("Spend coins here")));
    Play("click market/button; wait 0.5");
    EXPECT_TRUE(Player::Find("keeper_1_gold") && !Player::Find("Daily"));
    Play("click closeBtn; wait 0.5");
    EXPECT_TRUE(IsComplete("CoinFilledTutorial"));
    EXPECT_FALSE(HasArrow(HudViewId::Market));
}

TEST_F(LessonsTest, TiredKeepersGetAHouseFromTheMarketBeforeTheLessonOnEggs) {
    BeginWithOnly("MarketTutorial_1 MarketTutorial_2 GemsCounterTutorial", "regularBalance");
    Play("wait 1");
    EXPECT_FALSE(Hud().IsVisible(HudViewId::Market) || Hud().IsVisible(HudViewId::CurrencyGems));
    Play("spawn CreatureHome_0 -5 -2; spawn Keeper_1_1 -4 -1; profile LevelsProgress 1; wallet Coin 60; garden");
    PlayUntil("the market opens", [] { return StepOf("MarketTutorial_1") == 8; });
    Play("tire; wait 15");
    EXPECT_EQ(World().staminaController->AwakenCount(), 0);
    EXPECT_EQ(StepOf("MarketTutorial_2"), -1);
    Finish("MarketTutorial_1");
    EXPECT_TRUE(IsComplete("GemsCounterTutorial"));
}

TEST_F(LessonsTest, TheMarketOpensAlsoWhereItAloneHasAHouse) {
    BeginWithOnly("MarketTutorial_2");
    EXPECT_FALSE(Hud().IsVisible(HudViewId::Market));
    Play("spawn Keeper_2_1 -2 -1; tire");
    PlayUntil("the market opens", [] { return Hud().IsVisible(HudViewId::Market); });
    EXPECT_EQ(Count("CreatureHome_0"), 0);
}

TEST_F(LessonsTest, WhoBuysTheBlueEggAheadIsNotAskedForItAgain) {
    BeginWithOnly("MarketTutorial_2");
    Play("unmist MistGazebo_01; spawn Keeper_2_1 -2 -1; tire");
    PlayUntil("the moss egg is bought", [] { return StepOf("MarketTutorial_2") > 10; });
    Play("sweep $Coins; wallet Coin 20; buy keeper_2_gold; spawn Keeper_1_1 -2 -1");
    Finish("MarketTutorial_2");
    EXPECT_EQ(AppManager::purchaseManager->TryGetProduct("keeper_2_gold")->GetQuantity(), 3) << "of four";
}

TEST_F(LessonsTest, TheMarketLessonDoesNotWaitAnHourForTheOnlyDewPlantToBear) {
    BeginWithOnly("MarketTutorial_2");
    Play("unmist MistGazebo_01; sweep $HealPlants; sweep $HealItems; sweep $Grass; spawn HealPlant_4 -4 -2");
    World().storehouseController->AnySource(*World().contentLayer->GetEntities("HealPlant_4").back())->Clear();
    Play("spawn Keeper_2_1 2 0; tire; wait 6");  // it sleeps before another one can hatch
    Finish("MarketTutorial_2");
}

TEST_F(LessonsTest, TheMarketLessonAsksForNoHarvestWhileDewWaitsForATap) {
    BeginWithOnly("MarketTutorial_2");
    Play("profile LevelsProgress 1; unmist MistGazebo_01; unmist MistGazebo_02; remove 6 -1");  // one coin is left
    Play("spawn Keeper_2_1 -2 -1; tire");
    PlayUntil("dew is wanted for it", [] { return StepOf("MarketTutorial_2") == 15 && IsPointedAt("HealPlant_2"); });
    Play("arrows tap HealItem_0; spawn HealItem_0 0 0; frames 2; arrows; frames 2");  // a hint was there first
    EXPECT_TRUE(IsPointedAt("HealItem_0") && !IsPointedAt("HealPlant_2"));
    Finish("MarketTutorial_2");
}

// ---- Chests, gifts and letters ----

TEST_F(LessonsTest, TheFirstTimeChestIsOpenedAlsoWhenItsTimeRunsOutBetweenTwoVisits) {
    restarts = true;
    BeginWithOnly("TimeChestTutorial");
    EXPECT_FALSE(Hud().IsVisible(HudViewId::TimeChests));
    Play("chest 0; wait 0.5");
    EXPECT_TRUE(HasArrow(HudViewId::TimeChests));
    Play("click aboveMap/timeChests; wait 0.4; click unlockButton; frames 5");
    EXPECT_FALSE(HasArrow(HudViewId::TimeChests));

    Restart(86400);
    Play("wait 0.5");
    ASSERT_TRUE(HasArrow(HudViewId::TimeChests));
    Finish("TimeChestTutorial");
}

TEST_F(LessonsTest, TheGameMayEndWhileTheStorageShowsTheFirstTimeChest) {
    BeginWithOnly("TimeChestTutorial");
    Play("chest 0; wait 0.5; click aboveMap/timeChests; wait 0.4");
    Quit();
    EXPECT_THAT(log.TakeErrors(), IsEmpty());
}

TEST_F(LessonsTest, NobodyIsAskedForARatingBeforeTheLessonOnTimeChests) {
    options.offline = false;
    options.backend = "local";
    for (const bool taught : {false, true}) {
        BeginWithOnly(taught ? "none" : "TimeChestTutorial");
        Play("connection online; profile gameDay 3; profile LevelsProgress 10");
        EXPECT_EQ(AppManager::appRater->CanTrigger(), taught);
        Quit();
        std::filesystem::remove_all(options.data);
    }
}

TEST_F(LessonsTest, TheFirstDailyGiftWaitsForTheSecondSessionAndArrowsLeadThroughIt) {
    restarts = true;
    BeginWithOnly("DailyRewardsTutorial");
    Play("unmist MistGreenhouse_01; wait 0.5; click market/button; wait 0.4");
    EXPECT_FALSE(Player::Find("Daily"));
    Restart(7200);
    Play("wait 0.5");
    EXPECT_TRUE(Hud().GetViewEffects(HudViewId::Market).at(0)->HasTooltip());
    Play("click market/button; wait 1; click day0/body/front/buttonClaim; wait 0.6; click closeBtn; wait 1");
    EXPECT_TRUE(IsPointedAt("DailyRewardChest_Common"));
    Play("spawn CreatureHome_0 -5 -2; spawn Keeper_1_1 -4 -1; tire");  // for the alarm clock
    Finish("DailyRewardsTutorial");
    EXPECT_FALSE(AppManager::marketManager->tutorialSettings.Composed());
}

TEST_F(LessonsTest, NoWayLeadsToTheDailyGiftsBeforeTheirLessonWhichGivesOnlyTheFirst) {
    restarts = true;
    BeginWithOnly("DailyRewardsTutorial");
    Play("gift-day 0; wait 1.5");
    EXPECT_THAT(Play("labels market/button"), Not(Contains("!")));
    Play("click market/button; wait 0.4");
    EXPECT_TRUE(Player::Find("keeper_1_gold") && !Player::Find("Daily"));
    AppManager::marketManager->ShowMarket({.tab = MarketTabId::Daily});  // as the card of a quest does
    EXPECT_TRUE(Player::Find("keeper_1_gold") && !Player::Find("Daily"));

    Play("key Escape; wait 0.5; gift-claim; unmist MistGreenhouse_01");  // an earlier build let the player have it
    Restart();
    Play("wait 2; click market/button; wait 0.4");
    EXPECT_TRUE(Player::Find("Daily"));
    EXPECT_FALSE(AppManager::dailyRewardsManager->IsClaimAvailable());
}

TEST_F(LessonsTest, ALetterBringsTheMailButtonAndOpensByItselfOnlyAfterThat) {
    restarts = true;
    BeginWithOnly("MailTutorial DragonBookTutorial");
    LetterData letter = LetterBuilder("hello").Build();
    letter.autoOpen = true;
    AppManager::mail->mailBox.AddOrUpdateLetters({letter});
    Restart();
    EXPECT_EQ(Play("wait 0.5; dialogs"), Lines{""});
    EXPECT_FALSE(Hud().IsVisible(HudViewId::Mail));

    Play("spawn Keeper_1_1 -2 -1 3");
    Finish("MailTutorial");
    Play("wait 0.5");
    EXPECT_TRUE(Hud().IsVisible(HudViewId::Mail));
    Restart();
    EXPECT_THAT(Play("wait 0.5; dialogs"), ElementsAre(HasSubstr("Mail")));
}

TEST_F(LessonsTest, TheCountersHaveNoTooltipBeforeTheMarketLesson) {
    BeginWithOnly("MarketTutorial_2");
    EXPECT_THAT(Play("wait 0.5; click coins; wait 0.4; labels currencies"), Not(Contains(HasSubstr("Coins:"))));
}

// ---- The board ----

TEST_F(LessonsTest, ArrowsLeadBackToTheBookWhenItsMergeWasCutOff) {
    restarts = true;
    BeginWithOnly("DragonBookTutorial");
    Play("spawn Keeper_1_1 -2 -1 3");
    PlayUntil("the book's button", [] { return HasArrow(HudViewId::DragonBook); });
    Play("wait 0.5; click dragonBook/button; wait 0.5; click Keeper_1_1.0/mergeButton");
    Restart();
    ASSERT_EQ(Count("Keeper_1_1"), 3);
    Finish("DragonBookTutorial");
    EXPECT_EQ(Count("Keeper_1_2"), 1);
    EXPECT_FALSE(HasArrow(HudViewId::DragonBook));
}

TEST_F(LessonsTest, TheFirstDomeIsFreeAndShown) {
    BeginWithOnly("DoubleMergeContainerTutorial doubleMergeContainer");
    Play(
        "sweep; spawn Keeper_1_1 -4 -1; spawn HealPlant_4 -5 -1; spawn HealPlant_3 -3 0; spawn HealPlant_3 -2 0;"
        "spawn HealPlant_3 -1 0; wait 0.5; dragcell -3 0 -2 0");
    Finish("DoubleMergeContainerTutorial");
    EXPECT_THAT(Play("wait 0.5; labels"), Contains("Free"));
}

TEST_F(LessonsTest, NobodyIsToldToTapADomeThatIsGone) {
    BeginWithOnly("DoubleMergeContainerTutorial doubleMergeContainer");
    Play("sweep; spawn Keeper_1_1 -4 -1; twin HealPlant_4 -3 0 free; wait 0.5; sweep DoubleMergeContainer; wait 20");
    EXPECT_TRUE(IsComplete("DoubleMergeContainerTutorial")) << "a hand would point at the next dome, which costs gems";
    EXPECT_THAT(Play("dialogs"), ElementsAre(""));
}

TEST_F(LessonsTest, OnlyTheLastWishOfTheStoryEndsInADance) {
    BeginWithOnly("StoryEnd");
    Play("spawn Keeper_1_1 -4 -1; quest-pass garden_1 113; wait 10; dialogs");
    ASSERT_EQ(StepOf("StoryEnd"), -1) << "it waits for its beginning";
    EXPECT_EQ(Play("quest-pass garden_1 1; wait 1; quests").size(), 3u) << "the other chains";
    Finish("StoryEnd");
}

TEST_F(LessonsTest, TheFirstHouseIsBuiltWhileAllElseRests) {
    BeginWithOnly("EngineeringTutorial");
    Play("profile LevelsProgress 1; spawn Keeper_1_1 -4 -1; spawn UnbuiltCreatureHome_0 -2 -1; garden; frames 5");
    EXPECT_TRUE(IsPointedAt("UnbuiltCreatureHome_0"));
    Finish("EngineeringTutorial");
}

TEST_F(LessonsTest, WhoLivesInAVillaIsNotKeptFromMergingByTheLessonOnTheFirstHouse) {
    BeginWithOnly("EngineeringTutorial");
    Play("profile LevelsProgress 1; spawn CreatureHome_1 -4 -1; spawn UnbuiltCreatureHome_0 -2 -1; garden; frames 5");
    EXPECT_EQ(Play("lessons"), Lines());
}

TEST_F(LessonsTest, ArrowsFindTheSeedsThatBeginToFly) {
    BeginWithOnly("FlyingPlantsTutorial");
    Play("unmist MistGreenhouse_02; sweep; look -2 -1 8");
    PlayUntil("an arrow on a seed", [] { return IsPointedAt("FlyingHealPlant_0"); });
    Finish("FlyingPlantsTutorial");
}

TEST_F(LessonsTest, WhatAKeeperSaysInTheGardenDoesNotFollowThePlayerIntoALevel) {
    BeginWithOnly("SecondKeeperSpawned");
    EXPECT_THAT(Play("click startLevelBtn/button; wait 0.7; static-flag SecondKeeperSpawned; frames 20; dialogs; "
                     "click buttonPlay; wait 3; dialogs"),
                testing::ElementsAre("LevelMapDialog", "LevelGoalDialog"));
}

TEST_F(LessonsTest, TheIslandIsExplainedAfterItsFirstMerge) {
    constexpr char lesson[] = "event_location_october_tutorial";
    BeginWithOnly(lesson);
    Play("island; wait 0.5");
    AppManager::dialogManager->HideAll();
    Wait(4);
    EXPECT_EQ(StepOf(lesson), 0);
    Play("spawn Shell_0 0 0 3; arrows merge3 Shell_0");
    PlayUntil("its page", [] { return Player::Find("tutorial_event_location"); }, 20);
    Finish(lesson);
}

}  // namespace
