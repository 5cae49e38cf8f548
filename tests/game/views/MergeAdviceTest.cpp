#include "framework/utils/EnumTools.h"
#include "game/camera/FarLanding.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/MergePhantomAnimator.h"
#include "tests/support/MergeTest.h"

using namespace Game;
using Orvalib::EnumTools::NameOf;

namespace {

// A drawn board on which a test listens for the words over its things.
struct MergeAdviceTest : MergeTest {
    MergeAdviceTest() {
        board.views = GameManager::Views::Shown;
        catalogue.Add("r").rainApplicable = true;
        for (const char* type : {"a", "A", "AA", "c", "r"}) catalogue[type].view = "Rock_0";
    }
    ~MergeAdviceTest() override { board.End(); }

    void Start(std::string_view drawing) {
        board.Start(drawing);
        Merges().autoMerge = true;
        heard.clear();
        subscriptions.Clear();
        subscriptions += board.Manager().Get<GameEntityLabelsController>()->ShowEvent.Subscribe(
            [this](const GameEntity& entity, GameLabel label) {
                if (label != GameLabel::bonus) heard.push_back(NameOf(label) + " " + entity.id);
            });
    }
};

TEST_F(MergeAdviceTest, WhatDoesNotMergeSaysWhyAndOnlyThen) {
    const struct {
        const char *what, *drawing;
        Vector2 to;
        Lines told;
    } cases[] = {
        {"the last of a chain", "AA . AA", {2, 0}, {"mergesNoFurther AA@0,0"}},
        {"the same, only moved", "AA . c AA", {1, 0}, {}},
        {"what only rain changes", "r . r r", {1, 0}, {"needsRain r@0,0"}},
        {"the same, alone", "r . c r", {1, 0}, {}},
        {"three by their corners", "a . a\n. . .\n. . a", {1, 1}, {"onlyCorners a@2,0"}},
        {"the third behind another thing", "a . a c a", {2, 0}, {"tooFarApart a@4,0"}},
        {"the third far away", "a . a c c a", {2, 0}, {}},
        {"the third under mist", "a . a c a~", {2, 0}, {}},
        {"alone between others", "a _ . _ .\n_ _ . _ _\na c . c a", {2, 2}, {}},
        {"three", "a . a a", {1, 0}, {}},
        {"three of five", "a . a a _\n_ _ _ _ a\n_ _ _ _ a", {1, 0}, {"onlyCorners a@4,1"}},
        {"three of four", "a . a a _\n_ _ _ _ a", {1, 0}, {}},
        {"nine of ten", "a . a a a a a a a a _\n_ _ _ _ _ _ _ _ _ _ a", {1, 0}, {}},
    };
    for (const auto& [what, drawing, to, told] : cases) {
        Start(drawing);
        Drag({0, 0}, to);
        Wait(0.5);
        EXPECT_EQ(heard, told) << what;
    }
}

TEST_F(MergeAdviceTest, WhoDoesWhatTheGhostsOfALessonShowIsLeftAlone) {
    const std::pair<GameArrowType, Lines> cases[] = {{GameArrowType::merge3, {}},
                                                     {GameArrowType::tap, {"tooFarApart a@4,0"}}};
    for (const auto& [asked, told] : cases) {
        Start("a . a c a");
        board.Manager().arrowsController->ShowArrows({asked, EntityFilter("a", false)}, this);
        const MergePhantomAnimator ghosts(board.Manager(), "a");
        ASSERT_TRUE(board.Manager().arrowsController->ghostsPoint.Composed());
        Drag({0, 0}, {2, 0});
        Wait(0.5);
        EXPECT_EQ(heard, told);
    }
}

TEST_F(MergeAdviceTest, WhereThereIsNoRoomNobodyIsAskedToBringMore) {
    Start("a . a c a");
    Carry(board.At({0, 0}), {{2, 0}});
    Drags().StopDragging(false);
    FarLanding::LandedFarEvent.Raise({2, 0, 0}, board.First("c"));
    Wait(2);
    EXPECT_EQ(heard, Lines());
}

TEST_F(MergeAdviceTest, WhoGoesOnAtOnceOrKeepsThingsApartIsLeftAlone) {
    Start("a . a c a\n. . . . .");
    Carry(board.At({0, 0}), {{2, 0}});
    Drags().StopDragging(false);
    Wait(0.5);
    Carry(board.At({4, 0}), {{4, 1}});
    Wait(1);
    EXPECT_EQ(heard, Lines());

    Start("a . .\n. . .\n. a .\na . .");
    for (int times = 0; times < 5; ++times)
        for (const auto& [from, to] : {std::pair(Vector2Int(0, 0), Vector2(2, 1)), {{2, 1}, {0, 0}}}) {
            Drag(from, to);
            Wait(4);
        }
    EXPECT_EQ(heard.size(), 3u);

    Start("a . a a _ _ a . a a _\n_ _ _ _ a _ _ _ _ _ a\n_ _ _ _ a _ _ _ _ _ a");
    Drag({0, 0}, {1, 0});
    Drag({6, 0}, {7, 0});
    EXPECT_EQ(heard.size(), 1u) << "both times three have merged";
}

}  // namespace
