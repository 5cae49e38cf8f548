#include "game/views/marks/ArrowPointersController.h"

#include "app/GameTime.h"
#include "game/core/IsometricWorld.h"
#include "game/touch/DragController.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct Hint {};
struct Goal {};

struct Arrows : ViewTest {
    ArrowPointersController& Pointers() const { return *board.Manager().arrowsController; }
    std::vector<ArrowPointer*> Shown() const { return board.Manager().Object().GetInTree<ArrowPointer>(); }

    // The columns of the entities that carry one.
    std::vector<int> Marked() const {
        std::vector<int> columns;
        for (const GameEntity* entity : board.Layer().GetEntities())
            if (Pointers().HasArrows(*entity)) columns.push_back(entity->GetCell().x);
        return columns;
    }

    Hint hint;
    Goal goal;
};

TEST_F(Arrows, AJobMarksTheNearestUpToItsLimitAndRefillsFreedPlaces) {
    board.Start("a a . a a .");
    Pointers().ShowArrows("a", GameArrowType::merge3, &hint);
    EXPECT_EQ(Marked(), (std::vector{0, 1, 3}));
    board.Put("a", {2, 0});
    board.At({1, 0}).Remove();
    EXPECT_EQ(Shown().size(), 2u);
    board.Put("a", {5, 0});
    EXPECT_EQ(Marked(), (std::vector{0, 3, 5}));
    Pointers().HideArrows(&hint);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(Arrows, AJobWaitsForItsDelayAndForLockedThings) {
    board.Start("a a:3");
    Pointers().ShowArrows({.filter = EntityFilter::Create("a"), .delay = 1.5f, .maxEntities = 2}, &hint);
    Wait(1.4);
    EXPECT_FALSE(Pointers().HasArrows(GameArrowType::tap));
    Wait(0.2);
    EXPECT_EQ(Marked(), std::vector{0});
    board.Terrain().ForceHeal(Cell{1, 0, 0});
    EXPECT_EQ(Marked(), (std::vector{0, 1}));
}

TEST_F(Arrows, SourcesShareTheBoardAndEachReplacesOnlyItsOwnJob) {
    board.Start("a a tree");
    Pointers().ShowArrows("a", GameArrowType::tap, &hint);
    EXPECT_TRUE(Pointers().IsExclusiveArrowSource<Hint>());
    Pointers().ShowArrows("a", GameArrowType::tap, &goal);
    EXPECT_FALSE(Pointers().IsExclusiveArrowSource<Hint>());
    EXPECT_EQ(Pointers().TryGetResponsibleObject<Goal>(board.At({1, 0})), &goal);
    EXPECT_FALSE(Pointers().TryGetResponsibleObject<Goal>(board.At({0, 0})));

    Pointers().ShowArrows("tree", GameArrowType::tap, &hint);
    Pointers().HideArrows(GameArrowType::tap, "a", &hint);
    EXPECT_EQ(Marked(), (std::vector{1, 2}));
}

TEST_F(Arrows, ALateThingBelongsToTheOldestJobEvenIfThatIsFull) {
    board.Start("a . .");
    Pointers().ShowArrows("a", GameArrowType::tap, &hint);
    Pointers().ShowArrows("a", GameArrowType::merge3, &goal);
    board.Put("a", {1, 0});
    EXPECT_EQ(Marked(), std::vector{0});
    Pointers().HideArrows(&hint);
    board.Put("a", {2, 0});
    EXPECT_EQ(Marked(), std::vector{2});
}

TEST_F(Arrows, AThingIsBusyUntilItsLastArrowIsGone) {
    board.Start("a");
    GameEntity& thing = board.First("a");
    Pointers().ShowArrows("a", GameArrowType::tap, &hint);
    Pointers().ShowSingleArrow(thing, GameArrowType::tap);
    Pointers().HideSingleArrow(thing);
    EXPECT_TRUE(Pointers().IsEntityBusy(thing));
    Pointers().HideArrows(&hint);
    EXPECT_FALSE(Pointers().IsEntityBusy(thing));
}

TEST_F(Arrows, ThePlayerSeesAllPinsButOnlyTheHandOfTheLatestJob) {
    board.Start("a a tree b b b house");
    Pointers().ShowSingleArrow(board.First("house"), GameArrowType::tap);
    Pointers().ShowArrows({.filter = EntityFilter::Create("a")}, &hint);
    Pointers().ShowArrows({.type = GameArrowType::harvest, .filter = EntityFilter::Create("b")}, &hint);
    Pointers().ShowArrows("tree", GameArrowType::tap, &goal);
    const auto seen = [this] {
        Step();
        std::vector<int> columns;
        for (const ArrowPointer* arrow : Shown())
            if (arrow->view->IsActive()) columns.push_back(arrow->Root().Target()->GetCell().x);
        std::ranges::sort(columns);
        return columns;
    };
    EXPECT_EQ(seen(), (std::vector{2, 3, 4, 5}));
    board.First("tree").Remove();
    EXPECT_EQ(seen(), (std::vector{0, 3, 4, 5}));
    App::GameTime::AddTimeLock(this);  // as an open dialog does
    EXPECT_EQ(seen(), (std::vector{3, 4, 5}));
    App::GameTime::RemoveTimeLock(this);
    EXPECT_EQ(seen(), (std::vector{0, 3, 4, 5}));
    const Contribution ghosts = Pointers().ghostsPoint.Hold(this, true);
    EXPECT_EQ(seen(), (std::vector{3, 4, 5}));
}

TEST_F(Arrows, RingsShowAgainAndAgainWhatBelongsTogether) {
    board.Start("a a a b b b b b house");
    const auto ringed = [this](double seconds) {
        Wait(seconds);
        std::vector<int> columns;
        for (const ArrowPointer* arrow : Shown())
            if (arrow->ring && arrow->ring->IsAlive()) columns.push_back(arrow->Root().Target()->GetCell().x);
        return columns;
    };
    Pointers().ShowArrows("house", GameArrowType::tap, &goal);
    Pointers().ShowArrows("a", GameArrowType::merge3, &hint);
    EXPECT_EQ(ringed(0.1), (std::vector{0, 1, 2}));
    GameEntity& taken = board.At({0, 0});
    ASSERT_TRUE(board.Manager().dragController->StartDragging(taken, taken.Position()));
    EXPECT_EQ(ringed(0.1), std::vector<int>());
    board.Manager().dragController->DragAbort();
    EXPECT_EQ(ringed(1.9), std::vector<int>());
    EXPECT_EQ(ringed(1), (std::vector{0, 1, 2}));
    Pointers().HideArrows(&hint);
    Pointers().ShowArrows("b", GameArrowType::merge5, &hint);
    EXPECT_EQ(ringed(0.1), (std::vector{3, 4, 5, 6, 7}));
    App::GameTime::AddTimeLock(this);  // as an open dialog does
    EXPECT_EQ(ringed(3), std::vector<int>());
    App::GameTime::RemoveTimeLock(this);
}

TEST_F(Arrows, OneHandTakesALonelyThingToTheNearestOfItsLike) {
    board.Start("a . a:3 . . a a . . .");
    Pointers().ShowArrows({.type = GameArrowType::merge, .filter = EntityFilter::Create("a"), .includeLocked = true},
                          &hint);
    const auto way = [this] {
        Step();
        std::pair<int, int> columns{-1, -1};
        for (const ArrowPointer* arrow : Shown()) {
            if (!arrow->view->IsActive()) continue;
            EXPECT_EQ(columns.first, -1) << "a second hand";
            const GameEntity& thing = *arrow->Root().Target();
            columns.first = thing.GetCell().x;
            for (const GameEntity* other : board.Layer().GetEntities("a")) {
                const Vector2 there = other->view->GetBounds().Center() - thing.view->GetBounds().Center();
                if (glm::distance(there, arrow->tip->FirstInTree<SlidingHand>()->way) < 0.01f)
                    columns.second = other->GetCell().x;
            }
        }
        return columns;
    };
    EXPECT_EQ(way(), std::pair(0, 2));
    GameEntity& first = board.At({0, 0});
    first.SetCell({9, 0, 0});
    EXPECT_EQ(way(), std::pair(9, 6));
    first.view->SetVisible(false);
    EXPECT_EQ(way(), std::pair(5, 2));
}

TEST_F(Arrows, AHandLeadsBesideItsLikeWhereBothWouldOnlyChangePlaces) {
    for (const auto& [things, steps] : {std::pair("a b b a b a", 1), {"a b b a b a .", 2}, {"a b b a b a a", 2}}) {
        board.Start(things);
        Pointers().ShowArrows({.type = GameArrowType::merge, .filter = EntityFilter::Create("a")}, &hint);
        Step();
        for (const ArrowPointer* arrow : Shown()) {
            if (!arrow->view->IsActive()) continue;
            EXPECT_EQ(arrow->Root().Target()->GetCell().x, 3) << things;
            const Vector2 way = IsometricWorld::current->OffsetGridToGlobal({steps, 0});
            EXPECT_LT(glm::distance(way, arrow->tip->FirstInTree<SlidingHand>()->way), 0.01f) << things;
        }
    }
}

TEST_F(Arrows, WhoFollowsTheHandMergesThingsWhereverTheyLie) {
    using enum GameArrowType;
    for (const auto& [gesture, things] : {std::pair(merge5, "a . . . a\n. . . . .\na . . . .\n. . . . a\na . . . ."),
                                          {merge5, "a a . . a\n. . . . .\n. . . a a\n. . . . ."},
                                          {merge5, "a c c c a\nc c c c c\na c c c c\nc c c c a\na c c c c"},
                                          {merge5, "a a a a a"},
                                          {merge3, "a .:1 .:1 .:1 .:1 .:1 .:1 .:1 a a"},
                                          {merge3, "a b b b b b b b a a"}}) {
        board.Start(things);
        Pointers().ShowArrows("a", gesture, &hint);
        for (int moves = 0; board.Count("a") > 0 && moves < 6; ++moves) {
            Step();
            const auto hands = Shown();
            const auto hand = std::ranges::find_if(hands, [](auto* each) { return each->view->IsActive(); });
            ASSERT_NE(hand, hands.end()) << things << " after " << moves;
            GameEntity& thing = *(*hand)->Root().Target();
            const Vector2 way = (*hand)->tip->FirstInTree<SlidingHand>()->way;
            ASSERT_NE(way, Vector2()) << things;
            const Vector3 there = IsometricWorld::current->GlobalToGrid(thing.WorldPosition() + Vector3(way, 0));
            ASSERT_TRUE(board.Manager().dragController->StartDragging(thing, thing.Position()));
            board.Manager().dragController->DragTo(there);
            board.Manager().dragController->StopDragging(false);
            Wait(1);
        }
        EXPECT_EQ(board.Count("a"), 0) << things;
        EXPECT_EQ(board.Count("A"), gesture == merge5 ? 2 : 1) << things;
    }
}

TEST_F(Arrows, AHandWaitsUntilItsThingHasComeOutOfTheMist) {
    board.Start("a");
    board.First("a").view->SetVisible(false);
    Pointers().ShowArrows("a", GameArrowType::tap, &hint);
    const ArrowPointer& hand = *Shown().at(0);
    Wait(1);
    EXPECT_FALSE(hand.view->IsActive());
    board.First("a").view->SetVisible(true);
    Wait(0.5);
    EXPECT_FALSE(hand.view->IsActive());
    Wait(0.5);
    EXPECT_TRUE(hand.view->IsActive());
}

TEST_F(Arrows, AnArrowOfEachKindStaysOverItsEntity) {
    board.Start("tree .");
    GameEntity& tree = board.First("tree");
    for (int kind = 0; kind <= static_cast<int>(GameArrowType::heal_coin); ++kind) {
        Pointers().ShowSingleArrow(tree, GameArrowType(kind));
        tree.SetCell({1 - kind % 2, 0, 0});
        ASSERT_EQ(Shown().size(), 1u) << kind;
        const Rect bounds = tree.view->GetBounds();
        const Vector2 above{bounds.Center().x, bounds.max.y + ArrowPointer::PADDING};
        EXPECT_LT(glm::distance(Vector2(Shown()[0]->view->Position()), above), 0.001f);
    }
    tree.Remove();
    EXPECT_TRUE(Shown().empty());
}

}  // namespace
