/*
 * Follows jobs from the order to the goods on the ground. A send, a drop or a double tap starts a
 * task, which holds a place at its target; a finished harvest costs stamina and passes its yield
 * to the carriers, who keep it until a cell is free. The tests break this chain at various points
 * and check that tasks, places and busy cells are released and that goods are neither lost nor
 * doubled. Handlers are subscribed after board.Start, since the controllers belong to the board
 * just started.
 */
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/WorkersLayoutController.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/touch/UserInteractionController.h"
#include "tests/game/keepers/KeeperTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct JobsTest : KeeperTest {
    void HearHarvestEnds() {
        subscriptions += Harvests().TaskEndEvent.Subscribe([this](const HarvestTask& task) {
            // An aborted task reports both locks joined, so whichever side broke it off is heard:
            // a dragged bush gives an empty worker lock and "drag".
            heard.push_back(task.success ? "success" : task.workerLock + task.targetLock);
        });
    }
    void HarvestUntilCarrying(int keeper = 0) {
        ASSERT_TRUE(Send(keeper, "bush"));
        WaitUntil([&] { return Carriers().IsEntityBusy(Keeper(keeper)); });
    }
    void DoubleTap(EntityType type) {
        board.Manager().Get<PickController>()->OnDoubleClickEntity.Raise(board.First(type), false);
    }
};

}  // namespace

TEST_F(JobsTest, AHarvestTakesItsTimeCostsStaminaAndLandsBesideItsLike) {
    board.Start("k bush . . . a");
    ASSERT_TRUE(Send(0, "bush"));
    WaitUntil([&] { return Harvests().IsEntityHarvesting(Keeper()); });
    Wait(1.9);
    // Stamina is paid when the harvest ends, not when it begins: it is 3 after 1.9 seconds and 2
    // after 2.1.
    EXPECT_EQ(StaminaOf().current, 3);
    Wait(0.2);
    EXPECT_EQ(StaminaOf().current, 2);
    Wait(4);
    EXPECT_EQ(board.Text(), Drawn(". bush . . a a"));
    EXPECT_THAT(board.Field().GetBusyCells(), IsEmpty());
    EXPECT_EQ(Carriers().NumBusyItems() + Harvests().NumBusyItems(), 0);
}

TEST_F(JobsTest, TheKeeperThatComesTooLateForTheLastPackPaysNothing) {
    board.Start("k pile . . . . k");
    HearHarvestEnds();
    ASSERT_TRUE(Send(0, "pile"));
    // One pack is left and the first keeper is already after it, so an idle keeper is refused,
    // while one who is ordered may go. That one still ends in success, but with no goods and no
    // stamina spent.
    EXPECT_FALSE(Harvests().TryStartTask(Keeper(1), JobTrigger::freeBehaviour, nullptr));
    ASSERT_TRUE(Send(1, "pile"));
    Wait(8);
    EXPECT_THAT(heard, ElementsAre("success", "success"));
    EXPECT_EQ(board.Count("b"), 1);
    EXPECT_EQ(StaminaOf(1).current, 3);
}

TEST_F(JobsTest, HoweverAHarvestIsAbortedItLeavesNothingHeld) {
    // The endings look up their entities when they are called, so they act on the board that the
    // loop has started last.
    const std::pair<const char*, std::function<void()>> endings[] = {
        {"drag", [&] { Carry(board.First("bush"), {}); }},
        {"destroyed", [&] { board.First("bush").Remove(); }},
        {"destroyed", [&] { Keeper().RemoveWithAnimation(); }},
        {"selection", [&] { Carry(Keeper(), {}); }},
        {"selection", [&] { board.Manager().selectionController->TrySelect(Keeper(), SelectionType::tap); }},
    };
    for (const auto& [cause, end] : endings) {
        heard.clear();
        board.Start("k bush .");
        HearHarvestEnds();
        DoubleTap("bush");
        Wait(1);
        end();
        EXPECT_THAT(heard, ElementsAre(cause));
        EXPECT_EQ(Harvests().NumBusyItems() + board.Manager().Get<UserInteractionController>()->NumBusyItems(), 0);
        for (const Harvestable* bush : board.Layer().GetItems<Harvestable>())
            EXPECT_EQ(bush->WorkersCount() + bush->entity->Get<WorkerLayout>()->reserved.Count(), 0);
        Wait(5);
        EXPECT_EQ(board.Count("a"), 0);
    }
}

TEST_F(JobsTest, ASecondStartEndsTheFirstTask) {
    board.Start("k bush .");
    HearHarvestEnds();
    ASSERT_TRUE(Send(0, "bush") && Send(0, "bush"));
    EXPECT_THAT(heard, ElementsAre("error"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("Double task!")));
    EXPECT_EQ(board.First("bush").Get<Harvestable>()->WorkersCount(), 1);
}

TEST_F(JobsTest, ADoubleTapPrefersIdleKeepersAndSaysWhyNobodyComes) {
    const auto hear = [&] {
        subscriptions += Harvests().NoWorkersEvent.Subscribe([&](GameEntity&, KeepersAre keepers) {
            heard.push_back(keepers == KeepersAre::Absent ? "absent" : keepers == KeepersAre::Busy ? "busy" : "asleep");
        });
    };
    board.Start("k k bush . home");
    hear();
    ASSERT_TRUE(Send(0, "bush"));
    DoubleTap("bush");
    EXPECT_TRUE(board.Manager().Get<UserInteractionController>()->IsEntityBusy(Keeper(1)));
    Wait(8);
    Stamina().MoveToRestAll();
    // Keepers just sent off to rest count as busy; 10 seconds later the same tap is answered with
    // asleep. The very first double tap isn't heard, as the second keeper was idle and took the
    // job.
    DoubleTap("bush");
    Wait(10);
    DoubleTap("bush");
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("busy", "asleep"));

    board.Start("k bush . pile");
    hear();
    for (const char* plant : {"bush", "bush", "pile"}) DoubleTap(plant);
    Keeper().Remove();
    DoubleTap("bush");
    EXPECT_THAT(heard, ElementsAre("busy", "absent"));
}

TEST_F(JobsTest, OnlyAnEmptyPlantIsNotReadyYet) {
    catalogue["pile"].manufactures["work"] = {{3600, 3600}, DropFormula::Create("b"), {}, "inside"};
    board.Start("k k pile");
    subscriptions += board.Manager().Get<UserInteractionController>()->StillInProductionEvent.Subscribe(
        [this](GameEntity&) { heard.push_back("not ready"); });
    for (int taps = 0; taps < 2; ++taps) DoubleTap("pile");
    // Both taps come while the pack is still in the pile, so nothing is said. Once it has been
    // fetched, a tap finds the pile empty.
    EXPECT_THAT(heard, IsEmpty());
    Wait(8);
    DoubleTap("pile");
    EXPECT_THAT(heard, ElementsAre("not ready"));
}

TEST_F(JobsTest, ADropOnATargetStartsTheJobAndATapOnTheGroundAFlight) {
    board.Start("k . bush . . .");
    Carry(Keeper(), {{2, 0}});
    Drags().StopDragging(false);
    EXPECT_TRUE(Harvests().HasTask(Keeper()));

    board.Manager().selectionController->TrySelect(Keeper(), SelectionType::tap);
    board.Manager().Get<PickController>()->PointTapEvent.Raise({5, 0, 0});
    EXPECT_LT(Keeper().Position().x, 3);
    Wait(1);
    EXPECT_EQ(Keeper().Position(), Vector3(5, 0, 0.4f));
    EXPECT_FALSE(board.Manager().Get<UserInteractionController>()->IsEntityBusy(Keeper()));
}

TEST_F(JobsTest, ALimitStopsOnlyIdleKeepers) {
    board.Start("k bush a a:5 A .");
    Harvests().harvestLimits["lesson"].limitedEntities["$As"] = 1;
    // What the board holds reaches a limit of 1 but not of 2, although two a and an A are laid
    // out. A double tap passes even at 1.
    EXPECT_FALSE(Send(0, "bush", JobTrigger::freeBehaviour));
    EXPECT_TRUE(Send(0, "bush", JobTrigger::doubleTap));
    Harvests().AbortTask(Keeper(), "");
    Harvests().harvestLimits["lesson"].limitedEntities["$As"] = 2;
    EXPECT_TRUE(Send(0, "bush", JobTrigger::freeBehaviour));
}

TEST_F(JobsTest, WorkPlacesRunOutWithoutEndingAnybodysJob) {
    board.Start("bush k k k k k k");
    auto& layout = *board.Manager().Get<WorkersLayoutController>();
    for (int i = 0; i < 5; ++i) EXPECT_GT(layout.ReservePlace(Keeper(i), board.First("bush"), 0).Distance({}), 0.5f);
    EXPECT_EQ(layout.ReservePlace(Keeper(5), board.First("bush"), 0).AbsolutePosition(), Vector3());
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("WorkerLayout doesn't exist!")));
}

TEST_F(JobsTest, WhatAKeeperCarriesExistsExactlyOnce) {
    // Each interruption is tried on two fresh boards, just after the pick-up and 1.8 seconds
    // later. The two other k are there so that MergeAny can have its three.
    const std::function<void()> interruptions[] = {
        [&] { Carry(Keeper(), {}); },
        [&] { Keeper().Remove(); },
        [&] { board.Reload(); },
        [&] { Merges().StartRoutine(Merges().MergeAny(&Keeper(), 3)); },
    };
    for (const auto& interrupt : interruptions)
        for (const double seconds : {0.0, 1.8}) {
            board.Start("k bush k k . . . . . . A");
            // The far drop cell makes the flight long: after 1.8 seconds the keeper has to be
            // carrying still, or the interruption would come too late.
            Carriers().dropCell = Cell(9, 0, 0);
            HarvestUntilCarrying();
            Wait(seconds);
            ASSERT_EQ(board.Count("a"), 0);
            interrupt();
            Wait(6);
            EXPECT_EQ(board.Count("a"), 1);
            EXPECT_THAT(board.Field().GetBusyCells(), IsEmpty());
        }
}

TEST_F(JobsTest, SeveralThingsComeAsAnOrbAndOneWaitsForRoom) {
    catalogue["bush"].harvestableFormula = DropFormula::Create("a:100%,b:100%");
    // The keeper stands on the c, so no cell is empty. The orb exists all the same, whereas the
    // single b stays with the keeper until the c is removed.
    board.Start("k/c bush pile");
    HarvestUntilCarrying();
    Wait(3);
    EXPECT_EQ(board.Count("Orb"), 1);

    ASSERT_TRUE(Send(0, "pile"));
    Wait(20);
    EXPECT_TRUE(Carriers().IsEntityBusy(Keeper()));
    board.First("c").Remove();
    Wait(12);
    EXPECT_EQ(board.Text(), Drawn("b bush pile"));
}

TEST_F(JobsTest, OneSaysForAllThatThereIsNoRoomButWhoIsSentAlwaysSaysIt) {
    board.Start("k/c k/c k/c bush");
    int notices = 0;
    subscriptions += board.Field().NoPlaceEvent.Subscribe([&](GameEntity&) { ++notices; });
    for (const int keeper : {0, 1}) ASSERT_TRUE(Send(keeper, "bush", JobTrigger::freeBehaviour));
    Wait(60);
    EXPECT_EQ(notices, 1);
    // The two idle keepers shared one notice in 60 seconds, but each direct order adds its own,
    // making 2 and then 3. StopTask frees the keeper for the next order.
    for (const int expected : {2, 3}) {
        ASSERT_TRUE(Send(2, "bush", JobTrigger::doubleTap));
        Wait(20);
        EXPECT_EQ(notices, expected);
        Carriers().StopTask(Keeper(2));
    }
}

TEST_F(JobsTest, KeepersBuildTogetherAndPayOnlyForWhatIsFinished) {
    board.Start("k site k");
    ASSERT_TRUE(Send(0, "site"));
    Wait(4);
    Builds().AbortTask(Keeper(), "");
    // Work broken off is forgotten and costs nothing. Two keepers then finish between 4.8 and 5.5
    // seconds and pay 1 each, so 3 + 3 falls to 4.
    EXPECT_EQ(board.First("site").Get<Constructable>()->jobDone, 0);
    EXPECT_EQ(StaminaOf().current, 3);

    ASSERT_TRUE(Send(0, "site") && Send(1, "site"));
    Wait(4.8);
    EXPECT_EQ(board.Text(), Drawn(". site ."));
    Wait(0.7);
    EXPECT_EQ(board.Text(), Drawn(". c ."));
    EXPECT_EQ(StaminaOf(0).current + StaminaOf(1).current, 4);
    EXPECT_EQ(Builds().NumBusyItems(), 0);
}

TEST_F(JobsTest, ADoubleTapOnAFullSiteDoesNotCostItsWork) {
    catalogue["site"].constructableMaxEngineers = 1;
    board.Start("k site");
    ASSERT_TRUE(Send(0, "site"));
    Wait(4);
    DoubleTap("site");
    // Aborting a build sets its work back to 0, so any progress left here means that the tap
    // didn't restart the only builder.
    EXPECT_GT(board.First("site").Get<Constructable>()->jobDone, 0);
}

TEST_F(JobsTest, GuidanceSendsTheNearestFreeKeepersAndAlwaysCallsBack) {
    board.Start("k k k bush . . . . .");
    GuideController& guide = *board.Manager().Get<GuideController>();
    const GuidanceScenario order{.position{8, 0, 0}, .endPause = 1};
    ASSERT_TRUE(Send(2, "bush"));
    guide.GuideKeeperToObject(order, [&] { heard.push_back("acted"); });
    EXPECT_THAT(guide.GetLockedEntities(), ElementsAre(&Keeper(1)));
    guide.GuideKeeperToObject(order, [&] { heard.push_back("interrupted"); });
    guide.GuideKeeperToObject(order, [&] { heard.push_back("nobody"); });
    Keeper(0).Remove();
    Wait(1.5);
    // Keeper 1 takes the first order, keeper 0 the second and nobody the third, whose callback
    // therefore comes at once. Removing keeper 0 sets off the second; the first waits for the
    // flight and the pause.
    EXPECT_THAT(heard, ElementsAre("nobody", "interrupted"));
    Wait(0.7);
    EXPECT_THAT(heard, ElementsAre("nobody", "interrupted", "acted"));
    // With the first keeper removed, Keeper() now returns the former keeper 1, which stops 1 short
    // of the target.
    EXPECT_NEAR(glm::distance(Vector2(Keeper().Position()), Vector2(8, 0)), 1, 0.01);
}
