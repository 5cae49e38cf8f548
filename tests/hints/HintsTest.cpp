#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/land/HealPowerController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/quests/InteractiveController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "hints/GoalsController.h"
#include "hints/TooltipController.h"
#include "hints/TooltipManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using namespace Game;
using namespace testing;
using enum InteractionTypes;

namespace {

TEST(TooltipPrioritizerTest, TakesTurnsBetweenInteractionsAndLearnsWhatIsIgnored) {
    const PriorityItem grass{"a", Merge, EntityChainId("Grass")}, rocks{"a", Merge, EntityChainId("Rocks")};
    const std::vector<TooltipPrioritizer::Candidate> all{{grass, 1}, {rocks, 1}, {{"b", Harvest}, 9}};
    TooltipPrioritizer prioritizer;
    EXPECT_EQ(prioritizer.GetPriorityEntity(all), 0u);
    EXPECT_EQ(prioritizer.GetPriorityEntity(all), 2u);

    prioritizer.SetLowerPriority(grass);
    TooltipPrioritizer restarted;
    restarted.InitWithSaveData(prioritizer.GetAllInfo());
    EXPECT_EQ(restarted.GetPriorityEntity(all), 1u);
    EXPECT_EQ(TooltipPrioritizer(prioritizer).GetPriorityEntity({{grass, INT_MAX}}), std::nullopt);
}

// A garden whose gazebo stands, with three shells and nothing else to do.
struct HintsTest : GameTest {
    HintsTest() {
        Play("start; sweep; look -2 -1 4.5; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1; frames 2");
        World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived = true;
    }

    static TooltipController& Hints() { return *World().Get<TooltipController>(); }
    static std::string Shown() {
        const PriorityItem* item = Hints().ShownItem();
        return item ? fmt::format("{} {}", item->tooltipId, item->entityType) : "";
    }
    static int Arrows() { return World().arrowsController->NumBusyItems(); }
    static bool IsUnderHand(EntityType type) {
        return World().Get<PickController>()->hand.thing.Get() == World().contentLayer->GetEntities(type).front();
    }
    static int Modifier() { return Hints().prioritizer.GetPriority({"idleHelp", Merge, EntityChainId("Shells")}); }

    // Hints measure idleness and their own age by the device's clock.
    void Idle(int seconds) {
        Play(fmt::format("away {}; wait 1.1", seconds));
        Hints().PushTooltip();
        Play("wait 1.1");
    }
};

TEST_F(HintsTest, AnIgnoredHintIsLoweredAndAFollowedOneReset) {
    Idle(20);
    EXPECT_EQ(Shown(), "");
    Play("away 20; wait 6.2");
    EXPECT_EQ(Shown(), "idleHelp Shell_0");
    EXPECT_EQ(Arrows(), 3);

    Idle(10);
    EXPECT_EQ(Arrows(), 0) << "its arrows are gone, but it keeps the others waiting";
    Idle(30);
    EXPECT_EQ(Modifier(), 1);
    EXPECT_EQ(Arrows(), 3);

    Play("dragcell -3 0 -2 0; wait 1");
    EXPECT_EQ(Modifier(), 0);
    EXPECT_EQ(Arrows(), 0);
    EXPECT_THAT(Play("slot tooltips"),
                Contains(HasSubstr(R"("interactionCount":1,"typeCountMap":{"keys":[{"typeId":"Shell_0")")));
}

TEST_F(HintsTest, AHintRunsOutThoughTheClockWasSetBack) {
    Idle(45);
    ASSERT_EQ(Shown(), "idleHelp Shell_0");
    Play("away -3600; wait 1.1");
    Idle(45);
    EXPECT_EQ(Modifier(), 1);
}

TEST_F(HintsTest, AHintEndsWithItsThingsThoughOthersWouldFit) {
    Play("spawn Shell_1 -4 0 3");
    Idle(45);
    ASSERT_EQ(Shown(), "idleHelp Shell_0");
    Play("remove -3 0; frames 2");
    EXPECT_EQ(Arrows(), 0);
    EXPECT_EQ(Modifier(), 0);
}

TEST_F(HintsTest, AHintPointsAtWhatIsInSight) {
    Play("unmist; heal 12 -12; heal 12 -11; heal 12 -13; wait 1; sweep; spawn Shell_0 -3 0 3; spawn Rock_0 12 -12 3");
    Play("look 12 -12 3; frames 2");
    Idle(45);
    EXPECT_EQ(Shown(), "idleHelp Rock_0");
}

TEST_F(HintsTest, OnlyABeginnerIsLedBeyondTheScreen) {
    const std::string farAway = "look 12 -12 3; frames 2";
    Play(farAway);
    Idle(45);
    EXPECT_EQ(Shown(), "idleHelp Shell_0");
    Play("drag 400 300 900 300; drag 900 300 400 300; drag 400 300 900 300; " + farAway);
    for (int round = 0; round < 3; ++round) {
        Idle(45);
        Play("wait 5");
    }
    EXPECT_EQ(Shown(), "");
}

TEST_F(HintsTest, AFullGardenIsShownAMergeThatTakesOneDrag) {
    Play(
        "sweep; spawn Shell_0 -2 0; spawn Shell_0 -4 -2; spawn Shell_0 -6 -1; spawn Rock_0 -3 -1; spawn Rock_0 -3 -2;"
        "spawn Rock_0 -5 0");
    Play(fmt::format("spawn Shell_4 -2 -1 {}", World().gameFieldController->EmptyCellCount()));
    Idle(10);
    EXPECT_EQ(Shown(), "freeTheSpace Rock_0");
    Play("dragcell -5 0 -3 -1; wait 2");
    EXPECT_THAT(Play("count Rock_1"), Contains("1"));
}

TEST_F(HintsTest, WithLittleRoomLeftMoneyIsTappedAwayAndNothingIsHarvested) {
    Play("sweep; spawn Keeper_1_1 -2 0; spawn HealPlant_3 -3 0; spawn Coin_0 -2 0");
    Play(fmt::format("spawn Shell_4 -2 -1 {}", World().gameFieldController->EmptyCellCount() - 4));
    Idle(15);
    EXPECT_EQ(Shown(), "collectMoney Coin_0");
    Play("tapthing Coin_0; wait 1");
    EXPECT_THAT(Play("count Coin_0"), Contains("0"));
    Idle(45);
    EXPECT_EQ(Shown(), "");
}

TEST_F(HintsTest, AFullGardenIsNotToldToMergeClouds) {
    Play("sweep; spawn Cloud_0 -3 0 3");
    Play(fmt::format("spawn Shell_4 -2 -1 {}", World().gameFieldController->EmptyCellCount() - 3));
    Idle(10);
    EXPECT_EQ(Shown(), "");
    Play("spawn Shell_0 -2 -1 3");
    Idle(10);
    EXPECT_EQ(Shown(), "freeTheSpace Shell_0");
}

TEST_F(HintsTest, ThreeEggsAreNoHintForAPlayerWhoMergesKeepersInFives) {
    AppManager::settingsManager->UpdateBoolButtonState(SettingType::PreferMergeFive, true);
    Play("sweep; spawn Keeper_1_0 -3 0 3");
    Idle(45);
    EXPECT_EQ(Shown(), "");
    Play("spawn Keeper_1_0 -3 0 2");
    Idle(45);
    EXPECT_EQ(Shown(), "mergeFive Keeper_1_0");
}

TEST_F(HintsTest, NoneBeginsUnderADialogOrBesideOtherArrows) {
    Play("dialog AlertDialog");
    Idle(45);
    EXPECT_EQ(Shown(), "");

    Play("key Escape; wait 0.3; spawn Grass_1 -4 0");
    World().arrowsController->ShowArrows(EntityType("Grass_1"), GameArrowType::tap, this);
    Idle(1);
    EXPECT_EQ(Shown(), "");

    World().arrowsController->HideArrows(this);
    Play("spawn HealItem_0 -4 -1; spawn HealItem_1 -4 1");
    Idle(1);
    EXPECT_EQ(Shown(), "healTerritory HealItem_1");
}

// The lesson on them lasts until three are caught, and they come seldom.
TEST_F(HintsTest, ALessonLeavesTheBoardToHintsUntilADewpuffIsInSight) {
    World().arrowsController->ShowArrows({.filter = EntityFilter::Create("FlyingHealPlant_0"), .maxEntities = 3}, this);
    Play("spawn FlyingHealPlant_0 12 -12; frames 2");
    Idle(45);
    EXPECT_EQ(Shown(), "idleHelp Shell_0");

    Play("away 45; wait 1.1; spawn FlyingHealPlant_0 -2 1; frames 2");
    EXPECT_EQ(Shown(), "");
}

TEST_F(HintsTest, AHintThatMeetsADialogComesBackSoonAfterIt) {
    Play("away 45; wait 1.1");
    Hints().PushTooltip();
    Play("dialog AlertDialog; wait 1.1");
    EXPECT_EQ(Shown(), "");
    Play("key Escape; wait 7");
    EXPECT_EQ(Shown(), "idleHelp Shell_0");
}

TEST_F(HintsTest, WhoLeavesTheGazeboARuinIsLedBackToIt) {
    World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived = false;
    Play("unmist; sweep; spawn Keeper_1_1 2 1; look 4 3 5; wait 1");
    Idle(20);
    EXPECT_EQ(Shown(), "keyObjectHarvest TerritoryKey_Gazebo");
}

TEST_F(HintsTest, NobodyIsToldToTapDewWhereNothingIsDry) {
    World().healPowerController->ForceHealAllCells();
    Play("wait 2; sweep; spawn HealItem_1 -4 -1");
    Idle(45);
    EXPECT_EQ(Shown(), "");
}

TEST_F(HintsTest, AHintToHarvestNeedsAKeeper) {
    World().Get<FreeBehaviourController>()->locked = true;
    Play("remove -3 0; spawn HealPlant_2 -4 0; spawn Keeper_1_1 -4 -1; wait 0.5");
    Idle(20);
    EXPECT_THAT(Shown(), HasSubstr("arvest"));
    EXPECT_EQ(Arrows(), 1);

    EXPECT_TRUE(IsUnderHand("HealPlant_2"));
    Play("tapcell -4 0; tapcell -4 0; wait 0.5");
    EXPECT_FALSE(IsUnderHand("HealPlant_2")) << "the keeper is on its way already";

    Play("sweep Keeper_1_1; frames 2");
    EXPECT_EQ(Arrows(), 0);
}

TEST_F(HintsTest, ARipePlantUnderTheMistIsNoReasonToPointAtABareOne) {
    Play("garden");  // brings back what sleeps
    World().Get<FreeBehaviourController>()->locked = true;
    Play("spawn HealPlant_4 -4 0; spawn Keeper_1_1 -4 -1; wait 0.5");
    ASSERT_THAT(Play("entities HealPlant_4"), ElementsAre("HealPlant_4 -2 10 locked", "HealPlant_4 -4 0"));
    const GameEntity& bare = *World().gameFieldController->GetEntities(Cell(-4, 0, 0)).front();
    for (const auto& [name, storage] : bare.Get<Storehouse>()->storageMap) storage.Clear();
    Idle(45);
    EXPECT_EQ(Shown(), "idleHelp Shell_0");
}

TEST_F(HintsTest, WhileTheOnlyKeeperBuildsAHintShowsWhatThePlayerCanDo) {
    World().Get<FreeBehaviourController>()->locked = true;
    Play("spawn UnbuiltCreatureHome_0 -4 0; spawn HealPlant_2 -4 -2; spawn Keeper_1_1 -4 -1; wait 0.5; send -4 0");
    Idle(45);
    EXPECT_EQ(Shown(), "idleHelp Shell_0");
    EXPECT_THAT(Play("keepers"), Contains(HasSubstr("builds")));
}

TEST_F(HintsTest, NoHandAsksForDewThatNothingNeedsOrForAClockThatWakesNobody) {
    Play("sweep; spawn HealItem_0 -3 0; arrows tap HealItem_0; wait 1");
    EXPECT_TRUE(IsUnderHand("HealItem_0"));
    World().healPowerController->ForceHealAllCells();
    Play("wait 4");
    EXPECT_FALSE(IsUnderHand("HealItem_0"));

    Play("sweep; spawn AlarmClock_0 -3 0; spawn CreatureHome_0 -1 -1; spawn Keeper_1_1 -2 -1; arrows tap AlarmClock_0");
    Play("wait 1");
    EXPECT_FALSE(IsUnderHand("AlarmClock_0"));
    EXPECT_TRUE(World().arrowsController->IsExclusiveArrowSource<Tooltip>()) << "so that hints can show something else";
    Play("tire; wait 10");
    EXPECT_TRUE(IsUnderHand("AlarmClock_0"));
}

TEST_F(HintsTest, ABuildingSiteIsShownToAnIdlePlayerAndAMergeSoonerOnAFullBoard) {
    World().Get<FreeBehaviourController>()->locked = true;
    Play("spawn UnbuiltCreatureHome_0 -4 0; spawn Keeper_1_1 -4 -1; wait 0.5");
    Idle(20);
    EXPECT_EQ(Shown(), "building UnbuiltCreatureHome_0");

    Play(
        fmt::format("remove -4 0; spawn Shell_0 -4 0 {}; wait 0.5", World().gameFieldController->EmptyCellsLeft(true)));
    Idle(6);
    EXPECT_EQ(Shown(), "freeTheSpace Shell_0");
    EXPECT_EQ(Arrows(), 3);
}

TEST_F(HintsTest, ARowMayAskForTheEnergyOfTheFirstLevel) {
    const Tooltip hint({.id = "play", .canPlayLevels = true});
    EXPECT_TRUE(hint.Check(World()));
    Play("wallet Energy 0");
    EXPECT_FALSE(hint.Check(World()));
}

TEST_F(HintsTest, ABadRowCostsItselfAndABadRangeItsTable) {
    TooltipManager& manager = *AppManager::tooltipManager;
    const std::size_t shipped = manager.tooltips.size();
    manager.AddTable("id,turnedOn,group,priority,showingTime\na,TRUE,,,\nb,1,,,\nc,true,nowhere,,\nd,true,,3,2.5\n",
                     "t");
    manager.AddTable("id,turnedOn,dryCellsCount\ne,true,1-2\nf,true,5-2\n", "t");
    EXPECT_EQ(log.TakeErrors().size(), 2u);

    ASSERT_EQ(manager.tooltips.size(), shipped + 2);
    EXPECT_EQ(manager.tooltips[shipped].config.priority, INT_MAX);
    EXPECT_GT(manager.tooltips[shipped].config.showingTime, 1e30);
    EXPECT_EQ(manager.tooltips.back().config.showingTime, 2.5f);
}

struct GoalsTest : GameTest {
    // What the garden's design has given this name.
    static GameEntity& Goal(std::string_view name) {
        for (const auto [entity, record] : GameStageController::current->interactives->GetEntities())
            if (record.id == name) return *entity;
        throw std::logic_error(fmt::format("The garden has no goal {}", name));
    }
    static void HealAround(Cell cell) {
        for (const Cell step : {Cell(0, 0, 0), Cell(1, 0, 0), Cell(0, 1, 0), Cell(1, 1, 0)})
            World().terrainLayer->ForceHeal(cell + step);
    }
    static bool HasArrow(std::string_view name) { return World().Get<GoalsController>()->HasGoalArrow(Goal(name)); }
};

TEST_F(GoalsTest, AnArrowPointsAtWhatLeavesTheMistAndKeepersCheerWhenItWakes) {
    Play("start; spawn Keeper_1_1 -2 0; unmist; wait 0.6");
    AppManager::dialogManager->HideAll();
    World().Get<FreeBehaviourController>()->locked = true;
    Play("wait 0.6");
    EXPECT_TRUE(HasArrow("mill"));
    World().messages->SendMessage(EntityMessage::tap, Goal("mill"));
    EXPECT_FALSE(HasArrow("mill"));
    Play("heal 0 -2; wait 1");
    EXPECT_TRUE(HasArrow("mill")) << "any healing brings it back";

    int cheers = 0;
    const Subscription cheering = World().Get<GuideController>()->ActEvent.Subscribe([&](auto&, auto&) { ++cheers; });
    HealAround(Goal("mill").GetCell());
    for (int second = 0; second < 20 && !AppManager::dialogManager->HasDialog(); ++second) Play("wait 1");
    EXPECT_FALSE(HasArrow("mill"));
    EXPECT_EQ(cheers, 1);
    EXPECT_THAT(Play("dialogs"), Contains(HasSubstr("Narrative")));
}

TEST_F(GoalsTest, WhatWokeUnderTheMistIsPointedAtOnceWhenThatLifts) {
    Play("start; unmist");
    const Cell cell = Goal("mill").GetCell();
    Play("design garden");
    HealAround(cell);
    Play("unmist; wait 0.6");
    EXPECT_TRUE(HasArrow("mill"));

    Play("garden");
    EXPECT_FALSE(HasArrow("mill"));
    EXPECT_TRUE(HasArrow("lake")) << "it still stands on dry land";
}

TEST_F(GoalsTest, ACelebrationThatThePlayerLeavesIsHeldOnTheNextVisitAndOnlyOnce) {
    Play("start; unmist; wait 0.6");
    AppManager::dialogManager->HideAll();
    const auto speaks = [this] {
        for (int second = 0; second < 15 && !AppManager::dialogManager->HasDialog(); ++second) Play("wait 1");
        return Play("dialogs").front().find("Narrative") != std::string::npos;
    };
    HealAround(Goal("mill").GetCell());
    Play("frames 2; level 1; garden");
    EXPECT_TRUE(speaks());
    Play("key Escape; key Escape; wait 0.5; level 1; garden");
    EXPECT_FALSE(speaks());
}

TEST_F(GoalsTest, TwoThatWakeTogetherSpeakInTurnAndAnArrowShowsTheMerge) {
    Play("start; unmist; wait 0.6");
    AppManager::dialogManager->HideAll();
    const Entities goals{&Goal("harbour"), &Goal("lake")};
    for (GameEntity* goal : goals) Play(fmt::format("spawn {} -2 0 2", goal->Type()));
    for (GameEntity* goal : goals) HealAround(goal->GetCell());

    for (int turn = 0; turn < 2; ++turn) {
        for (int second = 0; second < 10 && !AppManager::dialogManager->HasDialog(); ++second) Play("wait 1");
        ASSERT_THAT(Play("dialogs"), Contains(HasSubstr("Narrative")));
        AppManager::dialogManager->HideAll();
        Play("wait 0.5");
    }
    Play("wait 2");
    EXPECT_TRUE(World().arrowsController->IsEntityBusy(*goals.back()));
}

}  // namespace
