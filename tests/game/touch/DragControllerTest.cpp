/*
 * Checks what the player's finger does to things on a merge board: dragging, dropping, tapping,
 * selecting and sending keepers to work. Boards are drawn as text, the drag controller is moved
 * directly or through raised finger events, and the outcome is read back as a drawing or a count.
 * Merges need time after a drop, so those tests wait before they look. A fake job records how it
 * was called, which shows the path from a finger to a task.
 */
#include "app/GameTime.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/components/KeeperComponents.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/touch/UserInteractionController.h"
#include "tests/support/MergeTest.h"

using namespace Game;

namespace {

struct DragTest : MergeTest {
    PickController& Finger() const { return *board.Manager().Get<PickController>(); }
    GameEntity* Selected() const { return board.Manager().selectionController->CurrentTarget(); }

    // Raises the events of one short touch in their order, ending with the release so that no
    // finger stays down.
    void Tap(GameEntity& entity) const {
        Finger().EntityTapEvent.Raise(entity);
        Finger().EntityClickEvent.Raise(entity, false);
        Finger().ReleaseEvent.Raise();
    }
};

// Birds work on "c", one at a time.
struct FakeJob : BaseGameController, IJobWithTargetController {
    bool IsSuitableWorker(const GameEntity& worker) const override { return worker.Type() == EntityType("bird"); }
    bool IsAvailableWorker(const GameEntity&) const override { return awake; }
    Entities GetAvailableWorkers(const std::function<bool(const GameEntity&)>& accepts,
                                 bool ignoreLockers) const override {
        // With lockers ignored a sleeping bird is found as well, which lets a caller tell "nobody
        // is awake" from "nobody can do this".
        return layer->GetEntities(
            [&](const GameEntity& one) { return IsSuitableWorker(one) && accepts(one) && (awake || ignoreLockers); });
    }
    IJobTarget* GetAvailableTarget(const GameEntity& entity, const GameEntity&) const override {
        return &entity == site.entity ? &site : nullptr;
    }
    bool TryStartTask(GameEntity& worker, GameEntity&, JobTrigger trigger) override {
        calls.push_back(trigger == JobTrigger::drag ? "dropped" : "sent");
        // Marking the worker busy here and free in AbortTask is what the test sees through
        // IsEntityBusy.
        MakeBusy(worker);
        return true;
    }
    void AbortTask(GameEntity& worker, const std::string& cause) override {
        calls.push_back("aborted by " + cause);
        MakeFree(worker);
    }
    bool AwaitsWorkers(const GameEntity&) const override { return false; }
    void ShowNoWorkers(GameEntity&) override { calls.push_back("nobody"); }
    // This overload declines, so a task can start only with a given worker and target.
    bool TryStartTask(GameEntity&, JobTrigger, const EntityFilter*) override { return false; }
    bool HasTask(const GameEntity& worker) const override { return IsEntityBusy(worker); }

    // Mutable because the const lookup above hands out a pointer through which the target can be
    // changed.
    mutable IJobTarget site;
    bool awake = true;
    Lines calls;
};

}  // namespace

TEST_F(DragTest, AThingFollowsFreelyOnItsCellAndThenFromCellToCell) {
    board.Start("a . .:1 .~ _");
    GameEntity& thing = board.At({0, 0});
    Carry(thing, {});
    // Up to 0.3 the thing follows the finger exactly, and from 0.8 on it sits on whole cells.
    // Neither the mist at 3 nor the gap at 4 lets it in, so it waits at 2, which is dry and no
    // place to stay either.
    for (const auto& [finger, x] : {std::pair(0.3f, 0.3f), {0.8f, 1}, {2.2f, 2}, {3, 2}, {4, 2}}) {
        Drags().DragTo({finger, 0, 0});
        EXPECT_FLOAT_EQ(thing.Position().x, x) << finger;
    }
    Drags().StopDragging(false);
    EXPECT_EQ(thing.Position(), Vector3(1, 0, 0)) << "the last cell where it could stand";
}

TEST_F(DragTest, AQuickFingerLandsAThingAsFarAsASlowOne) {
    board.Start("a . . . a:1 a:1");
    // The finger goes from 0 to 5 in one move, so the landing place must come from the way between
    // and not from cells visited in earlier frames.
    Drag({0, 0}, {5, 0});
    EXPECT_EQ(board.Count("a"), 0) << "beside the two, though no frame has seen it there";
}

TEST_F(DragTest, TheGroupUnderTheFingerIsTheOneThatMergesWhereverTheThingLands) {
    const struct {
        const char *what, *drawing;
        std::initializer_list<Vector2> way;
        bool merges;
    } cases[] = {
        {"past its like onto dry ground", "a . .:9\n_ a a:9", {{1, 0}, {2, 0}}, true},
        {"past one of them", "a . .:9\n_ a c", {{1, 0}, {2, 0}}, false},
        {"onto a landmark", "a . rock\n_ a a", {{1, 0}, {2, 0}}, true},
        {"to a sleeper", "a . . .\n_ _ a:9 a:9", {{2, 1}}, true},
        {"back from there", "a . . .\n_ _ a:9 a:9", {{2, 1}, {1, 0}}, false},
    };
    for (const auto& [what, drawing, way, merges] : cases) {
        board.Start(drawing);
        Merges().autoMerge = true;
        GameEntity& thing = board.At({0, 0});
        Carry(thing, way);
        // The landing is asked for while the thing is still held, and the drop must then keep to
        // this answer.
        const Cell landing = Drags().LandingOf(thing);
        EXPECT_EQ(Merges().DragHandler().Combination()->mergeAllowed, merges) << what;
        Drags().StopDragging(false);
        EXPECT_EQ(thing.layerInteraction->SnapTarget(), landing) << what;
        Wait(1);
        // The flag doubles as the expected count, one merged thing or none.
        EXPECT_EQ(board.Count("A"), merges) << what;
    }
}

// The target cell is taken, so the thing has to find a free one next to the group. The merge must
// still happen when the nearest such cell is around a corner or occupied, and a sleeper of another
// kind must leave the thing as it is.
TEST_F(DragTest, AThingThatIsDroppedOnItsSleepingLikeLandsBesideIt) {
    const struct {
        const char *what, *drawing;
        Vector2 to;
        const char* after;
    } cases[] = {
        {"past a corner", "a . . .\n_ _ a:9 a:9", {2, 1}, "A"},
        {"where something lies", "a . c .\n_ _ a:9 a:9", {2, 1}, "A"},
        {"on the one that is far from green land", "a . . _\n_ _ a:9 a:9", {3, 1}, "A"},
        {"on another kind", "a . . .\n_ _ c:9 c:9", {2, 1}, "a"},
    };
    for (const auto& [what, drawing, to, after] : cases) {
        board.Start(drawing);
        Merges().autoMerge = true;
        Drag({0, 0}, to);
        Wait(1);
        EXPECT_EQ(board.Count(after), 1) << what;
    }
}

TEST_F(DragTest, LockedThingsAreNeitherPickedUpNorSelected) {
    board.Start("a:1 b");
    EXPECT_FALSE(Drags().StartDragging(board.At({0, 0}), {}));
    Tap(board.At({1, 0}));
    Tap(board.At({0, 0}));
    // The first tap selected b, so the empty selection shows that a tap on a locked thing also
    // lets go of the old one.
    EXPECT_EQ(Selected(), nullptr);
    Drags().SetExternalLock(this, EntityFilter::Create("b"));
    EXPECT_FALSE(Drags().StartDragging(board.At({1, 0}), {}));
}

// Each case breaks off the same drag, one cell from home with a merge of three in sight. An
// interruption sends the thing back to its start, while a drop that can no longer merge leaves it
// at 1. Afterwards nothing may be counted as busy, selected or held, since such a leftover would
// block the thing for good.
TEST_F(DragTest, HoweverADragEndsNothingIsLostOrStaysHeld) {
    const struct {
        const char* how;
        std::function<void()> end;
        const char* after;
    } cases[] = {
        {"dialog",
         [&] {
             // The time lock lasts only until the end of this function, and the one move made
             // under it is enough to end the drag.
             const auto lock = App::GameTime::HoldTimeLock(this);
             Drags().DragTo({0, 0, 0});
         },
         "a . a a"},
        {"switched off", [&] { board.Manager().SetControllerWhiteList(~GameControllerId::Drag, this); }, "a . a a"},
        {"merging switched off",
         [&] { board.Manager().SetControllerWhiteList(~GameControllerId::Merge, this), Drags().StopDragging(false); },
         ". a a a"},
        {"removed", [&] { Drags().Target()->Remove(); }, ". . a a"},
        {"partner removed", [&] { board.At({3, 0}).Remove(), Step(), Drags().StopDragging(false); }, ". a a ."},
        {"game closed", [&] { board.Reload(); }, "a . a a"},
    };
    for (const auto& [how, end, after] : cases) {
        board.Start("a . a a");
        Carry(board.At({0, 0}), {{1, 0}});
        ASSERT_TRUE(Merges().DragHandler().Combination()->mergeAllowed);
        end();
        Wait(1);
        EXPECT_EQ(board.Text(), Drawn(after)) << how;
        EXPECT_EQ(Merges().NumBusyItems() + Drags().NumBusyItems(), 0) << how;
        EXPECT_TRUE(!Selected() && !Drags().Target()) << how;
    }
}

TEST_F(DragTest, AThingThatIsSavedAsItGlidesOverMistIsNotHiddenUnderIt) {
    board.Start("a .~ .");
    // The thing is put on the misty cell as if caught on its way, and the reload must not take it
    // for something the mist hides.
    board.At({0, 0}).SetCell({1, 0, 0});
    board.Reload();
    EXPECT_EQ(board.Count("a"), 1);
}

TEST_F(DragTest, WhatIsPackedIntoAnOrbIsOutOfThePlayersHands) {
    const auto pack = [this] { board.Layer().packIntoOrb("Orb", {LazyEntity::Create(board.First("a"))}, {}); };
    const auto tapGround = [this] { Finger().PointTapEvent.Raise({1, 0, 0}); };
    const std::function<void()> cases[] = {
        [&] { Tap(board.First("a")), pack(), tapGround(); },
        [&] { Carry(board.First("a"), {{1, 0}}), pack(); },
    };
    for (const auto& play : cases) {
        board.Start("a .");
        play();
        Wait(1);
        EXPECT_EQ(board.Text(), Drawn(". ."));
        EXPECT_TRUE(!Selected() && !Drags().Target());
    }
}

TEST_F(DragTest, APartnerThatIsPushedAwayLeavesTheGroupUnderTheFinger) {
    board.Start("a b a .");
    Carry(board.At({0, 0}), {{1, 0}});
    // The new thing takes cell 2 and pushes the partner off, which must break up the group at
    // once; the count of 1 is the held thing alone.
    board.Manager().Get<CellConflictSolver>()->SolveNewEntity(board.Put("c", {2, 0}));
    EXPECT_EQ(Merges().DragHandler().Combination()->Count(), 1);
}

TEST_F(DragTest, ATapSelectsAndASecondLetsGoUnlessSomethingReacts) {
    board.Start("a b");
    Tap(board.At({0, 0}));
    Tap(board.At({1, 0}));
    EXPECT_EQ(Selected(), &board.At({1, 0}));
    {
        // A listener that returns true has used the click, so the second tap does not deselect.
        // The subscription ends with the block, and the next tap lets go again.
        const Subscription reaction =
            board.Manager().messages->Subscribe(EntityMessage::click, [](auto&, auto&) { return true; });
        Tap(board.At({1, 0}));
        EXPECT_EQ(Selected(), &board.At({1, 0}));
    }
    Tap(board.At({1, 0}));
    EXPECT_EQ(Selected(), nullptr);
}

TEST_F(DragTest, ATapOnTheGroundSendsTheSelectedThingThere) {
    board.Start("a .:1 . a a");
    int sent = 0;
    const Subscription counting = Drags().SentEvent.Subscribe([&sent](Vector3) { ++sent; });
    // The board is not started anew between the rounds: the dry cell 1 refuses the thing, which
    // stays at 0 for the second try. There 2.2 stands for cell 2, where it merges with its two
    // neighbours.
    for (const auto& [x, after, times] : {std::tuple(1.f, "a .:1 . a a", 0), {2.2f, ". .:1 A . .", 1}}) {
        Tap(board.At({0, 0}));
        Finger().PointTapEvent.Raise({x, 0, 0});
        Wait(1);
        EXPECT_EQ(board.Text(), Drawn(after));
        EXPECT_EQ(Selected(), nullptr);
        EXPECT_EQ(sent, times);
    }
}

TEST_F(DragTest, ThePlayerSendsAKeeperToWorkAndCallsItBack) {
    FakeJob* job = nullptr;
    // Set before the start, because the job has to join the manager ahead of its initialisation.
    board.beforeInit = [&](GameManager& manager) { job = manager.AddController<FakeJob>(); };
    board.Start("c . b");
    job->site.entity = &board.At({0, 0});
    job->site.maxWorkers = 1;
    GameEntity& keeper = board.Put("bird", {1, 0});

    // The thing at 2 offers no job, so this double click must leave no entry in the list of calls.
    Finger().OnDoubleClickEntity.Raise(board.At({2, 0}), false);
    Finger().OnDoubleClickEntity.Raise(board.At({0, 0}), false);
    EXPECT_TRUE(board.Manager().Get<UserInteractionController>()->IsEntityBusy(keeper));
    // Picking the keeper up already ends its task, before it is dropped on the same target and
    // starts afresh.
    Carry(keeper, {{0, 0}});
    EXPECT_FALSE(board.Manager().Get<UserInteractionController>()->IsEntityBusy(keeper));
    Drags().StopDragging(false);
    // Freed by hand, which adds no entry, so that only sleep keeps the keeper from work in the
    // last step.
    job->MakeFree(keeper);
    job->awake = false;
    Finger().OnDoubleClickEntity.Raise(board.At({0, 0}), false);
    EXPECT_EQ(job->calls, (Lines{"sent", "aborted by selection", "dropped", "nobody"}));
}
