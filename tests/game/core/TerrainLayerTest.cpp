/*
 * Heals and unlocks cells of small drawn boards and checks what the terrain layer reports. The
 * fixture notes the layer's events in one list, which Take empties, and answers its question
 * whether a cell's bar is still filling with barFills. Spending heal and unlocking are separate
 * steps: a paid cell waits for its bar and for running game time, and its tile is reported some
 * frames later.
 */
#include "app/GameTime.h"
#include "game/core/board/MistLayer.h"
#include "game/land/MistController.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct TerrainLayerTest : BoardTest {
    void Start(std::string_view drawing) {
        board.Start(drawing);
        terrain = &board.Terrain();
        // This event asks rather than tells: while the handler returns true, a fully paid cell
        // stays locked.
        subscriptions += terrain->IsBarFillingEvent.Subscribe([this](Cell) { return barFills; });
        const auto note = [this](const char* what) {
            // Only x is written down, so tests that read the list keep their cells in one row.
            return [this, what](Cell cell) { told.push_back(fmt::format("{} {}", what, cell.x)); };
        };
        subscriptions += terrain->CellUnlockedEvent.Subscribe(note("unlocked"));
        subscriptions += terrain->UpdateCellTileEvent.Subscribe(note("tile"));
        subscriptions += terrain->AllHealedEvent.Subscribe([this] { told.push_back("all"); });
    }
    Lines Take() { return std::exchange(told, {}); }

    TerrainLayer* terrain = nullptr;
    bool barFills = false;
    Lines told;
    Subscriptions subscriptions;
};

TEST_F(TerrainLayerTest, ACellUnlocksWhenItsBarIsFullAndTheWorldRuns) {
    Start("a:3 .#");
    barFills = true;
    // SpendHeal returns what it could not use. Of the 3 needed, 1 is taken here and leaves 0; the
    // next call takes 2 of 10 and returns 8; the last finds nothing to pay and returns all 10.
    EXPECT_EQ(terrain->SpendHeal({}, 1), 0);
    EXPECT_EQ(terrain->SpendHeal({}, 10), 8);
    EXPECT_EQ(terrain->SpendHeal({}, 10), 10);
    Step(5);
    Contribution pause = App::GameTime::HoldTimeLock(this);
    // The bar is full now, but the time lock alone is enough to hold the unlocking back.
    barFills = false;
    Step(5);
    EXPECT_TRUE(board.Field().IsEntityLocked(board.First("a")));
    EXPECT_THAT(Take(), IsEmpty());

    pause.End();
    Step();
    EXPECT_THAT(Take(), ElementsAre("unlocked 0", "all"));
    EXPECT_FALSE(board.Field().IsEntityLocked(board.First("a")));
    Step(5);
    EXPECT_THAT(Take(), ElementsAre("tile 0"));
}

TEST_F(TerrainLayerTest, ACellWhoseBarWasStillFillingAtTheSaveUnlocksAfterTheLoad) {
    Start("a:3 b:3 .");
    barFills = true;
    // a is paid in full and waits for its bar, b is 1 of 3 on its way. The state is taken and set
    // again at that very moment.
    terrain->SpendHeal({}, 3);
    terrain->SpendHeal({1, 0, 0}, 1);
    terrain->SetState(terrain->GetState());
    EXPECT_TRUE(board.Field().IsEntityLocked(board.First("a")));
    EXPECT_EQ(terrain->HealedCellsCount(), 1);

    Wait(1);
    // a unlocks although barFills is still true. There is no "all", since b needs 2 more.
    EXPECT_THAT(Take(), ElementsAre("unlocked 0", "tile 0"));
    EXPECT_FALSE(board.Field().IsEntityLocked(board.First("a")));
    EXPECT_EQ(terrain->HealedCellsCount(), 2);
}

// They would lose all they cannot read.
TEST_F(TerrainLayerTest, ASaveNamesTheExploredFormerGroundForEarlierBuilds) {
    Start(".");
    TerrainState saved = terrain->GetState();
    // The first cell has all 9 of its heal spent and is named as explored; the second stands at 4
    // of 9 and is left out.
    saved.formerGround = {{.healRequired = 9, .healSpent = 9, .position = {1, 0, 0}},
                          {.healRequired = 9, .healSpent = 4, .position = {2, 0, 0}}};
    terrain->SetState(saved);
    EXPECT_THAT(terrain->GetState().knownElsewhere, ElementsAre(Cell(1, 0, 0)));
}

TEST_F(TerrainLayerTest, APartlyHealedCellDoesNotStaySuperDry) {
    Start(".:3");
    // With 1 of 3 spent the content still looks locked, but the cell counts as super dry no
    // longer, and no event is told.
    terrain->SpendHeal({}, 1);
    Step(2);
    EXPECT_TRUE(terrain->VisuallyLockContent({}));
    EXPECT_FALSE(terrain->IsSuperDry({}));
    EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(TerrainLayerTest, ForceHealsAnythingOnce) {
    Start(".:2! .:2 . _");
    // The full amount of 2 does not open a super dry cell; it takes ForceHeal to do that.
    terrain->SpendHeal({0, 0, 0}, 2);
    Step(2);
    EXPECT_TRUE(terrain->IsLocked({0, 0, 0}));

    terrain->SpendHeal({1, 0, 0}, 2);
    const Cells all{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    // The list mixes a super dry cell, one that is paid but not yet unlocked, one already healed
    // and one without ground. Healing it twice must still report the first two just once and leave
    // the others unmentioned.
    terrain->ForceHeal(all);
    terrain->ForceHeal(all);
    Step(3);
    EXPECT_THAT(Take(), ElementsAre("unlocked 0", "unlocked 1", "all", "tile 0", "tile 1"));
    EXPECT_EQ(board.Field().EmptyCellCount(), 3);
}

TEST_F(TerrainLayerTest, NothingLooksDryOnDecorativeGroundOrOnNone) {
    Start(".!# _");
    for (const Cell cell : {Cell(0, 0, 0), Cell(1, 0, 0)}) {
        // For the rules such cells are locked and super dry, so nothing can use them, but the view
        // must not draw their content that way.
        EXPECT_TRUE(terrain->IsLocked(cell) && terrain->IsSuperDry(cell));
        EXPECT_FALSE(terrain->VisuallyLockContent(cell) || terrain->VisuallySuperDryContent(cell));
    }
}

TEST_F(TerrainLayerTest, WalksItsCellsInASpiral) {
    Start(". . . . \n . . . . \n . . . _");
    std::string walk;
    for (const Cell cell : terrain->CellsEnumerator({1, 1, 5})) walk += fmt::format("{}{} ", cell.x, cell.y);
    // Each pair is x and y. The walk starts at 11, circles it from 21 to 20, and of the next ring
    // finds 30 and 31, since 32 has no ground. The height 5 of the start does not matter.
    EXPECT_EQ(walk, "11 21 22 12 02 01 00 10 20 30 31 ");
}

TEST_F(TerrainLayerTest, ACellUnderTwoMistsStaysCoveredUntilBothHaveOpened) {
    Start("a .~");
    MistController& mists = *board.Manager().mistController;
    // The second mist covers both cells, and the influence is set in the callback while the entity
    // is being created. The cell of a lies under this mist alone, the other cell under both.
    GameEntity* second = board.Layer().Create(
        "Mist", {}, [](GameEntity& entity) { entity.Get<MistGenerator>()->influence = {{0, 0, 0}, {1, 0, 0}}; });
    EXPECT_TRUE(board.Field().IsEntityLocked(board.First("a")));

    mists.OpenAtOnce(*mists.GetItem(*second));
    EXPECT_FALSE(board.Field().IsEntityLocked(board.First("a")));
    EXPECT_TRUE(mists.IsMisted({1, 0, 0}) && board.Manager().mistLayer->IsMisted({1, 0, 0}));
    // The first mist was the last one over cell 1, which now becomes the one empty cell; the other
    // holds a.
    mists.OpenAtOnce(*mists.TryGetMist("mist"));
    EXPECT_TRUE(board.Manager().mistLayer->Clouds().IsEmpty());
    EXPECT_EQ(board.Field().EmptyCellCount(), 1);
}

}  // namespace
