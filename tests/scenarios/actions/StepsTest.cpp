#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "engine/ui/RectTransform.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/merge/MergeController.h"
#include "game/player/CurrencyManager.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/NarrativeDialoguesManager.h"
#include "scenarios/actions/MarketActions.h"
#include "scenarios/scripts/Scripts.h"
#include "scenarios/scripts/Writing.h"
#include "tests/scenarios/OwnScripts.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using namespace App::Tutorials;
using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct StepsTest : OwnScriptsTest {
    void Begin(Steps steps) {
        scripts.push_back({.name = "lesson", .location = GARDEN, .actions = std::move(steps)});
        Launch();
    }
    static bool IsOver() { return Scenarios().IsScenarioComplete("lesson"); }
    static CameraController& View() { return *GameStageController::CurrentCamera(); }
    static bool IsLocked() { return View().IsLocked() || !World().dragController->IsActive(); }
};

TEST_F(StepsTest, AWaitGoesOnAfterARestartFromWhatItHasCounted) {
    Begin({WaitForAction{{{Act::create, "Shell_0", 2}, {Act::collect, "Keeper_1_0", 3}}},
           WaitFor(Act::create, "Shell_0")});
    Play("spawn Shell_0 -2 -1");
    Launch();
    EXPECT_EQ(Scenarios().TryGetScenario("lesson")->FinishedSteps(), 0);
    Play("spawn Shell_0 -4 0; frames 2");
    EXPECT_EQ(Scenarios().TryGetScenario("lesson")->FinishedSteps(), 1) << "the next step counts for itself";
}

TEST_F(StepsTest, HealingThatWasUnderWayAtARestartStillCounts) {
    Begin({WaitFor(Act::heal)});
    Play("spawn HealItem_0 -2 -2; wait 0.5; tapthing HealItem_0");
    driver->WaitUntil(
        "the dew",
        [] { return World().terrainLayer->IsUnlocking({0, -2, 0}) || World().terrainLayer->IsUnlocking({-1, -3, 0}); },
        5);
    StageUtils::SaveWorld();
    Launch();
    Play("wait 1");
    EXPECT_TRUE(IsOver());
}

TEST_F(StepsTest, StepsThatAreStoppedReleaseTheirLocksAndArrows) {
    Begin({WaitForAnyAction(Steps{
               LockedWait(100), MoveCameraAction{{5, 5}, {.duration = 100}}, RequireMergeAction{"Keeper_1_0", true},
               RequirePurchaseAction{MarketTabId::Eggs, "keeper_1_gold"}, WaitFor(Act::trigger, "stop")}),
           WaitFor(Act::trigger, "never")});
    Play("wait 0.6");
    EXPECT_TRUE(IsLocked() && World().arrowsController->HasArrows(GameArrowType::merge3));
    Play("trigger stop; frames 4");
    const Vector3 stoppedAt = View().Position();
    Play("wait 0.2");
    EXPECT_FALSE(IsLocked() || World().arrowsController->HasArrows(GameArrowType::merge3));
    EXPECT_FALSE(AppManager::marketManager->tutorialSettings.Composed());
    EXPECT_EQ(View().Position(), stoppedAt);
}

TEST_F(StepsTest, WhoTouchesTheBoardNeedNotWaitForTheCamera) {
    Begin({MoveCameraAction{{5, 5}, {.duration = 20}}});
    Play("wait 3");
    EXPECT_TRUE(IsLocked());
    Play("drag 800 700 700 700; wait 2");
    EXPECT_TRUE(IsOver());
}

TEST_F(StepsTest, WhatStepsTakeAwayStaysAwayOverARestartUntilTheLessonEnds) {
    Begin({HideHud{UI::HudViewId::Market}, DisableControllersAction{GameControllerId::Drag},
           LockEntityGeneratorAction{"GardenFlyingPlants"}, WaitFor(Act::trigger, "end")});
    const auto hasMarket = [] { return UI::BaseGameUI::Current()->hud->IsVisible(UI::HudViewId::Market); };
    Launch();
    EXPECT_FALSE(hasMarket() || World().dragController->IsActive());
    EXPECT_TRUE(UI::BaseGameUI::Current()->hud->IsVisible(UI::HudViewId::Quests) &&
                World().mergeController->IsActive());
    EXPECT_TRUE(Scenarios().TryGetScenario("lesson")->GetState().lockedGenerators.Contains("GardenFlyingPlants"));
    Play("trigger end; frames 4");
    EXPECT_TRUE(hasMarket() && World().dragController->IsActive());
}

TEST_F(StepsTest, OneLessonLooksAtALandmarkWaitsAndThenWakesAnother) {
    scripts.push_back({.name = "other", .location = GARDEN, .actions = Steps{WaitFor(Act::trigger, "go")}});
    Begin({LookAtTerritoryKeyAction{"Gazebo", {.duration = 0.1f}}, WaitTimeAction{1}, TriggerAction{"go"}});
    Play("wait 0.5");
    EXPECT_FALSE(Scenarios().IsScenarioComplete("other"));
    Play("wait 1");
    EXPECT_TRUE(Scenarios().IsScenarioComplete("other"));
    const GameEntity& gazebo = *World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->entity;
    EXPECT_TRUE(View().GetWorldSpaceBounds().Contains(gazebo.WorldPosition()));
}

TEST_F(StepsTest, NoSpeakerStandsBeforeWhatTheCameraHasComeToShow) {
    const Steps show{LookAtEntitiesAction{"Shell_0", {.zoom = 4}}, FirstKeeperSays({"Greeting_dialog_1"}, 0, false)};
    Begin({WaitFor(Act::create, "Shell_0"), show, show});
    Play("screen 1600 900; spawn Shell_0 -2 -1");
    for (const char* next : {"screen 900 1600", "frames 1"}) {
        Play("wait 1");
        RectTransform& light = *RectTransform::Of(
            *Ref(AppManager::dialogManager->Top()->Object().FindChild("safe/row/speakerView/stand/glow")));
        const Rect veiled{light.ScreenPoint(light.LocalRect().min), light.ScreenPoint(light.LocalRect().max)};
        const GameEntity& shell = *World().contentLayer->GetEntities("Shell_0").at(0);
        EXPECT_FALSE(veiled.Contains(InputTools::WorldToScreen(Vector3(shell.view->GetBounds().Center(), 0)))) << next;
        Play(fmt::format("{}; key Escape; key Escape", next));
    }
}

TEST_F(StepsTest, TheGazeboIsKeptFromTheKeepersForAWhileAfterItsMist) {
    scripts.push_back(LockFirstKeyObjectTutorial_md(1));
    Launch();
    const TerritoryKey& gazebo = *World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo");
    EXPECT_FALSE(gazebo.isManuallyLocked);
    Play("unmist MistGazebo_01; unmist MistGazebo_02; wait 0.7");
    EXPECT_TRUE(gazebo.isManuallyLocked);
    Play("wait 1.2");
    EXPECT_FALSE(gazebo.isManuallyLocked);
}

TEST_F(StepsTest, ARequiredMergePointsAlsoAtWhatComesLater) {
    Begin({RequireMergeAction{"Keeper_1_0", true}});
    Play("wait 1; spawn Keeper_1_0 -2 -1; frames 2");
    for (const GameEntity* egg : World().contentLayer->GetEntities("Keeper_1_0"))
        EXPECT_TRUE(World().arrowsController->HasArrows(*egg)) << egg->GetCell().x;
}

TEST_F(StepsTest, ARequiredMergeEndsWhenTheBoardCanNoLongerMakeIt) {
    Begin({RequireMergeAction{"Keeper_1_0"}});
    Play("spawn EggsBasket_1_0 -2 -1");
    World().contentLayer->GetEntities("Keeper_1_0").front()->Remove();
    Play("frames 3");
    EXPECT_FALSE(IsOver()) << "the basket has eggs";
    World().contentLayer->GetEntities("EggsBasket_1_0").front()->Remove();
    Play("frames 3");
    EXPECT_TRUE(IsOver());
}

TEST_F(StepsTest, StepsWhoseKeeperOrTargetIsMissingEndAndLeaveNothingLocked) {
    Begin({ForceHarvestAction{}, Admire("Shell_0"), LookAtEntitiesAction{"Shell_0", {.duration = 50}},
           MoveKeeperAction{"nobody"}, DragonAnimationTriggerAction{"Keeper_1_1", "Greeting", true},
           PlayEntitySplashAction{"Shell_0"},
           ShowArrowsWithConditionAwaiterAction{{Arrow::tap, "Shell_0"}, WaitFor(Act::tap, "Shell_0")},
           WaitAllTiredAction{}, AddCurrencyForProductAction{"keeper_1_gold"}, WaitFor(Act::trigger, "never")});
    Play("wait 2.5");
    EXPECT_EQ(AppManager::currency->GetAmount("Coin"), 20);
    EXPECT_FALSE(IsLocked());
}

TEST_F(StepsTest, AScriptedHarvestTakesAKeeperThatHasNoWork) {
    Begin({WaitFor(Act::trigger, "go"), ForceHarvestAction{.harvestCell = {-1, 0}}});
    HarvestController& harvests = *World().harvestController;
    harvests.harvestTimeMultiplier = 0.01f;
    Play("sweep; spawn HealPlant_3 -1 0; spawn HealPlant_3 -3 -2; spawn Keeper_1_1 -3 -1; wait 1; send -3 -2; wait 3");
    const GameEntity& busy = *World().contentLayer->GetEntities("Keeper_1_1").at(0);
    ASSERT_TRUE(harvests.IsEntityHarvesting(busy));
    Play("spawn Keeper_1_1 -2 0; wait 1; trigger go; wait 4");
    EXPECT_TRUE(harvests.IsEntityHarvesting(busy));
    EXPECT_EQ(harvests.NumBusyItems(), 2);
}

TEST_F(StepsTest, AScriptedHarvestCallsItsOnlyKeeperAwayFromAnyJob) {
    const Steps harvest{WaitFor(Act::trigger, "go"), ForceHarvestAction{.harvestCell = {-1, 0}}};
    Begin({harvest, harvest, harvest, WaitFor(Act::trigger, "never")});
    Play("sweep; spawn HealPlant_3 -1 0; spawn HealPlant_3 -3 -2; spawn UnbuiltCreatureHome_0 -4 0");
    Play("spawn Keeper_1_1 -2 0; wait 1");
    HarvestController& harvests = *World().harvestController;
    int scripted = 0;
    const Subscription counting = harvests.HarvestSuccessEvent.Subscribe(
        [&](auto&, auto&, JobTrigger trigger) { scripted += trigger == JobTrigger::scenario; });

    const std::pair<const char*, std::function<void()>> jobs[] = {
        {"guided", [] { World().Get<GuideController>()->GuideKeeperToObject({.position = {30, 30, 0}}); }},
        {"harvesting", [this] { Play("send -3 -2"); }},
        {"building", [this] { Play("send -4 0"); }},
    };
    for (int expected = 0; const auto& [name, takeUp] : jobs) {
        harvests.harvestTimeMultiplier = 0.01f;
        takeUp();
        Play("wait 1.5");
        harvests.harvestTimeMultiplier = 100;
        Play("trigger go; wait 9");
        EXPECT_EQ(scripted, ++expected) << name;
    }
}

TEST_F(StepsTest, AScriptedHarvestThatAKillInterruptsStillGivesTheKeepersBackTheirFreedom) {
    Begin({WaitFor(Act::trigger, "go"), ForceHarvestAction{.harvestCell = {-1, 0}}, WaitFor(Act::trigger, "never")});
    Play("sweep; spawn HealPlant_3 -1 0; spawn Keeper_1_1 -2 0; wait 1; trigger go; wait 2.5");
    ASSERT_FALSE(World().Get<FreeBehaviourController>()->IsActive());
    StageUtils::SaveWorld();
    Launch();
    const auto isOver = [] { return Scenarios().TryGetScenario("lesson")->FinishedSteps() == 2; };
    driver->WaitUntil("the end of the harvest", isOver, 20);
    EXPECT_TRUE(World().Get<FreeBehaviourController>()->IsActive());
}

TEST_F(StepsTest, AKeeperOnItsWayToBedFirstComesToWhereItIsWanted) {
    Begin({PositionSavingAction{"place", {{Act::tap, "EggsBasket_1_0"}}}, ChooseRandomKeeperAction{"keeper"},
           MoveKeeperAction{"keeper", "place"}});
    Play("sweep; spawn CreatureHome_0 -4 0; spawn Keeper_1_1 -1 0; spawn EggsBasket_1_0 0 0; tire; wait 1.5");
    Play("tapthing EggsBasket_1_0; wait 5");
    EXPECT_TRUE(IsOver());
    EXPECT_FALSE(IsLocked());
}

TEST_F(StepsTest, AKeeperThatIsWantedStaysInBedAndNobodyWaitsForIt) {
    Begin({PositionSavingAction{"place", {{Act::tap, "EggsBasket_1_0"}}}, ChooseRandomKeeperAction{"keeper"},
           MoveKeeperAction{"keeper", "place"}});
    Play("sweep; spawn CreatureHome_0 -4 0; spawn Keeper_1_1 -3 0; spawn EggsBasket_1_0 0 0; tire; wait 8");
    ASSERT_TRUE(World().restController->IsInRestPlace(*World().contentLayer->GetEntities("Keeper_1_1").at(0)));
    Play("tapthing EggsBasket_1_0; wait 0.3");
    EXPECT_TRUE(IsOver());
}

TEST_F(StepsTest, TheMarketClosesOnceTheEggIsBought) {
    Begin({ArrowToEggAction{}});
    Play("wallet Coin 20; wait 0.4; click market/button; wait 0.6; click keeper_1_gold/opened/buyButton; wait 0.6");
    EXPECT_TRUE(IsOver());
    EXPECT_FALSE(AppManager::dialogManager->HasDialog() || AppManager::marketManager->tutorialSettings.Composed());
}

TEST_F(StepsTest, TheSignOverAHomeGivesWayToAThingThatAnArrowPointsAt) {
    Begin({WaitFor(Act::trigger, "point"), ShowArrowsAction{Arrow::tap, "Coin_1"}, WaitFor(Act::tap, "Coin_1")});
    Play("sweep; spawn CreatureHome_0 -3 -2; spawn Keeper_1_1 -3 -1; spawn Coin_1 -1 0; tire; wait 6");
    EXPECT_THAT(Play("tapcell -1 0; wait 0.5; dialogs"), Contains(HasSubstr("WakeUp"))) << "the sign covers the coin";
    Play("click closeButton; wait 0.5; trigger point; frames 3; tapcell -1 0; wait 0.5");
    EXPECT_TRUE(IsOver());
    EXPECT_THAT(Play("click wakeUpButton; wait 0.5; dialogs"), Contains(HasSubstr("WakeUp")));
}

TEST_F(StepsTest, ADialogueBringsAKeeperOfThePlayerToWhereItHappenedAndLetsItSpeakTwice) {
    NarrativeDialoguesManager table;
    table.AddTable(
        "name,location,actionId,action,filter,count,messages,shouldSaveActionPosition\n"
        "lesson,garden,1,merge,Keeper_1_0,0,,true\n"
        "lesson,level_1,2,,,,\"Greeting_dialog_1, no_such_text\",\n"
        "lesson,,3,,,,Greeting_dialog_2,\n",
        "table");
    scripts.push_back(*table.GetTutorialsList().at(0));
    Launch();
    Play("dragcell -2 -2 -2 0");
    for (int speech = 0; speech < 2; ++speech) {
        driver->WaitUntil("a speech", [] { return AppManager::dialogManager->HasDialog(); }, 10);
        const GameEntity& keeper = *World().contentLayer->GetEntities("Keeper_1_1").at(0);
        EXPECT_THAT(Play("labels NarrativeDialog"), Contains(EntityMetaDataController::GetName(keeper)));
        if (speech == 0) EXPECT_EQ(keeper.GetCell(), Cell(-2, 0, 0));
        Play("wait 0.5; key Escape; wait 0.5; key Escape");
        driver->WaitUntil("its end", [] { return !AppManager::dialogManager->HasDialog(); }, 1);
    }
    Play("frames 5");
    EXPECT_TRUE(IsOver());
    EXPECT_FALSE(IsLocked());
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("no_such_text id wasn't found")));
}

TEST_F(StepsTest, ADialogueWaitsForABusyHandUnlessAScriptCallsIt) {
    for (const auto& [action, occasion, dialog] :
         {std::tuple("has_static_flags", "static-flag speak", "Narrative"), {"trigger", "trigger speak", ""}}) {
        NarrativeDialoguesManager table;
        table.AddTable(fmt::format("name,location,actionId,action,filter,count,messages,speakerEntityType\n"
                                   "{0},garden,1,{0},speak,0,,\n"
                                   "{0},,2,,,,Greeting_dialog_2,Keeper_1_1\n",
                                   action),
                       "table");
        scripts = {*table.GetTutorialsList().at(0)};
        Launch();
        EXPECT_THAT(Play(fmt::format("tapcell -2 0; {}; wait 0.7; dialogs", occasion)), ElementsAre(dialog));
    }
}

}  // namespace
