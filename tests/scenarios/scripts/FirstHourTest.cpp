#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityMetaDataController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/views/effects/CustomFx.h"
#include "hints/TooltipController.h"
#include "scenarios/scripts/TutorialSets.h"
#include "services/analytics/AnalyticsManager.h"
#include "tests/scenarios/scripts/LessonTest.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using namespace Game;

namespace {

using FirstHourTest = LessonTest;

TEST_F(FirstHourTest, TheLetterComesAgainUntilItIsReadAndTheBackKeyReadsIt) {
    restarts = true;
    Begin();
    EXPECT_EQ(Play("wait 2; dialogs"), Lines{"IntroLetterDialog"});
    Restart();
    EXPECT_EQ(Play("wait 2; key Escape; wait 0.3; key Escape; wait 1; key Escape; wait 1.2; dialogs"),
              Lines{"IntroLetterDialog"});
    EXPECT_EQ(Play("key Escape; wait 4.6; dialogs"), Lines{""});
    Restart();
    EXPECT_EQ(Play("wait 0.2; dialogs"), Lines{""});
}

TEST_F(FirstHourTest, AGhostShowsEachOfTheFirstTwoDragsAndTheThirdBlueEggWaitsForAHarvest) {
    const auto ghosts = [] {
        return std::ranges::count_if(Frame::Current().Root().GetInTree<MergePhantomFx>(),
                                     [](auto* ghost) { return ghost->Object().IsActive(); });
    };
    PlayUntil("the eggs' ghost", [&] { return ghosts() == 1; }, 40);
    Play("dragcell -2 -2 -2 0; wait 1");
    ASSERT_EQ(Count("Keeper_1_1"), 1);
    PlayUntil("the sprouts' ghost", [&] { return ghosts() == 1; }, 60);
    Play("wait 0.5; dragcell -1 -1 -2 -3; wait 10");
    EXPECT_EQ(World().contentLayer->HealedEntitiesCount(EntityType("Keeper_2_0")), 2);
    EXPECT_TRUE(IsPointedAt("HealPlant_3"));

    Play("send -3 -4; frames 2");
    const auto hasDew = [&] { return Play("count $HealItems") != Lines{"0"}; };
    for (int tries = 0; tries < 100 && !hasDew(); ++tries) {
        EXPECT_FALSE(IsPointedAt("HealPlant_3")) << "its dew is on the way";
        Play("wait 0.1");
    }
    EXPECT_TRUE(hasDew());
}

TEST_F(FirstHourTest, WhoMergesTheSproutsBeforeTheEggsStillLiftsTheFirstMist) {
    PlayUntil("the lesson on eggs", [] { return IsPointedAt("Keeper_1_0"); }, 40);
    Play("dragcell -1 -1 -2 -3; wait 10");
    ASSERT_EQ(Count("HealPlant_2"), 3);
    PlayUntil("the mist lifts", [] { return StepOf("Garden_1") > 47; }, 240);
}

TEST_F(FirstHourTest, WhoseBoardIsFullCanMakeRoomForTheFirstDew) {
    PlayUntil("the lesson on eggs", [] { return IsPointedAt("Keeper_1_0"); }, 40);
    Play("dragcell -2 -2 -2 0; wait 3; spawn Statue_0 -2 -2 21");
    PlayUntil("the keeper has its dew", [] { return World().Get<CarrierController>()->NumBusyItems() > 0; });
    Play("wait 10");
    ASSERT_GT(World().Get<CarrierController>()->NumBusyItems(), 0) << "it finds no place";
    Play("tapcell -2 -1; wait 1; click buttonSell; wait 0.4; click buttonConfirmation");
    PlayUntil("the dew has worked", [] { return StepOf("Garden_1") > 24; }, 40);
    EXPECT_FALSE(World().Get<EntitySaleController>()->IsActive());
}

TEST_F(FirstHourTest, WhoRestsAfterTheFirstMistIsShownWhatTiresTheKeepers) {
    PlayUntil("the lesson waits until all sleep", [] { return StepOf("Garden_1") == 60; });
    PlayUntil("no lesson points at anything", [] { return World().arrowsController->NumBusyItems() == 0; });
    const auto shows = [](InteractionTypes interaction) {
        const auto* hint = World().Get<TooltipController>()->ShownItem();
        return hint && hint->interactionType == interaction;
    };
    // Dew that has been left lying is shown first.
    for (int tries = 0; tries < 5 && shows(InteractionTypes::HealSourceTap); ++tries) Play("sweep $HealItems; wait 1");
    driver->WaitUntil("a hint to harvest", [&] { return shows(InteractionTypes::Harvest); }, 30);

    Play("hud-arrow Market; wait 30");
    EXPECT_EQ(World().Get<TooltipController>()->ShownItem(), nullptr) << "one arrow at a time";
}

TEST_F(FirstHourTest, ANewPlayerIsLedUntilTheGazeboStandsAndTheFirstLevelIsWon) {
    Begin();
    Lines milestones;
    const Subscription listening = AppManager::analytics->LogEvent.Subscribe([&](const Orvalib::OACustomEvent& event) {
        if (event.name.starts_with("tutorial_")) milestones.push_back(event.name);
    });
    Finish("Garden_1");
    Finish("MarketTutorial_2");
    PlayUntil("an arrow shows the basket with the third keeper", [] { return IsPointedAt("EggsBasket_1_0"); });
    for (const char* lesson :
         {"DragonBookTutorial", "QuestTutorial", "RestoreGazeboTutorial", "UnlockLevelsTutorial", "RewardOrbTutorial"})
        Finish(lesson);
    PlayUntil("the gazebo stands",
              [] { return World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived; });
    PlayUntil("its keeper has spoken", [] { return StepOf("KoReviveTutorial") >= 2; });

    EXPECT_EQ(AppManager::profile->LevelsProgress(), 1);
    EXPECT_EQ(milestones, (Lines{"tutorial_learned_garden", "tutorial_learned_merge", "tutorial_learned_harvest",
                                 "tutorial_learned_heal_item", "tutorial_learned_fog_of_war", "tutorial_learned_level",
                                 "tutorial_dialog_finish_level_1"}));
    EXPECT_FALSE(GameStageController::CurrentCamera()->IsLocked());
    for (const BaseGameController* controller : World().Controllers())
        EXPECT_TRUE(controller->IsActive()) << typeid(*controller).name();
    using enum UI::HudViewId;
    EXPECT_TRUE(UI::BaseGameUI::Current()->hud->IsVisible(Market | DragonBook | Quests | LevelStartBtn | InfoPanel |
                                                          CurrencyGems));
    Play("unmist MistGreenhouse_01; away 400; wait 4");
    EXPECT_EQ(AppManager::marketManager->filters.Composed(), MarketTabId::All);
}

TEST_F(FirstHourTest, TheIntroductionSurvivesARestartAtEveryStep) {
    restarts = true;
    FinishWithRestarts("Garden_1");
    EXPECT_EQ(EntityMetaDataController::GetName(*World().contentLayer->GetEntities("Keeper_1_1").at(0)), "Tavi");
}

TEST_F(FirstHourTest, TheLessonsOnMarketBookAndLevelsSurviveARestartAtEveryStep) {
    restarts = true;
    Finish("Garden_1");
    FinishWithRestarts("MarketTutorial_2");
    EXPECT_EQ(Count("Keeper_1_1"), 2);
    EXPECT_EQ(Count("Keeper_2_1"), 2);
    EXPECT_FALSE(AppManager::marketManager->tutorialSettings.Composed());
    FinishWithRestarts("DragonBookTutorial");
    EXPECT_EQ(EntityMetaDataController::GetName(*World().contentLayer->GetEntities("Keeper_1_2").at(0)), "Tavi");
    FinishWithRestarts("UnlockLevelsTutorial");
}

// What a designer may write without thinking of the first lessons.
struct StrangeTablesTest : FirstHourTest, testing::WithParamInterface<std::pair<const char*, void (*)()>> {};

TEST_P(StrangeTablesTest, KeepNobodyInTheFirstLessons) {
    Begin();
    GetParam().second();
    Finish("Garden_1");
    Finish("MarketTutorial_2");
    Finish("DragonBookTutorial");
}

MarketProduct& Egg(int kind) {
    return *AppManager::purchaseManager->TryGetProduct(fmt::format("keeper_{}_gold", kind));
}

const std::pair<const char*, void (*)()> strangeTables[] = {
    {"DearEggs", [] { Egg(1).price.value = 45, Egg(2).price.value = 25; }},
    {"EggsForWhoHasDoneWishes", [] { Egg(1).minQuestsToOpen = Egg(2).minQuestsToOpen = 20; }},
    {"StrongMists",
     [] {
         World().mistController->TryGetMist("MistGazebo_01")->power = 3;
         World().mistController->TryGetMist("MistGazebo_02")->power = 50;
     }},
    {"PlantsWithoutDew",
     [] {
         for (const EntityType plant : {"HealPlant_2", "HealPlant_3"})
             for (GameEntity* each : World().contentLayer->GetEntities(plant)) each->Remove();
     }},
};

INSTANTIATE_TEST_SUITE_P(Of, StrangeTablesTest, testing::ValuesIn(strangeTables),
                         [](const auto& tables) { return std::string(tables.param.first); });

// The player gives up at an arrow that it cannot reach while the camera is locked.
struct ScreenShapeTest : FirstHourTest, testing::WithParamInterface<std::string_view> {};

TEST_P(ScreenShapeTest, ShowsWhatTheArrowsPointAt) {
    setUp = fmt::format("screen {}", GetParam());
    Finish("Garden_1");
}

INSTANTIATE_TEST_SUITE_P(UprightAndFourByThree, ScreenShapeTest, testing::Values("900 1600", "1200 900"));

struct WildPlayerTest : FirstHourTest, testing::WithParamInterface<int> {};

TEST_P(WildPlayerTest, GetsThroughTheFirstLessonsToo) {
    options.seed = GetParam();
    wildness = 0.7f;
    Finish("Garden_1");
    Finish("MarketTutorial_2");
}

INSTANTIATE_TEST_SUITE_P(Seeds, WildPlayerTest, testing::Range(1, 4));

struct OtherSetsTest : FirstHourTest, testing::WithParamInterface<std::string_view> {};

TEST_P(OtherSetsTest, TheirGardenIntroductionCanBePlayedToItsEnd) {
    setUp = fmt::format("tutorial-set {}", GetParam());
    Finish("Garden_1");

    // One set of each kind goes on through its market lesson: with the free basket, and with a single egg.
    if (GetParam() != "balance_md" && GetParam() != "no_basket_just_eggs") return;
    Finish("MarketTutorial_2");
    EXPECT_GE(Count("Keeper_1_1"), GetParam() == "balance_md" ? 3 : 2);
    EXPECT_GT(AppManager::purchaseManager->TryGetProduct("mystery_eggs_basket_0")->GetPrice().value.Truncate(), 0);
}

INSTANTIATE_TEST_SUITE_P(Sets, OtherSetsTest,
                         testing::ValuesIn(TutorialSetNames().begin(), TutorialSetNames().end() - 1),
                         [](const auto& set) { return std::string(set.param); });

}  // namespace
