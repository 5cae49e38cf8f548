/*
 * Checks board and geometry helpers against values that can be worked out by hand.
 */
#include "game/data/GameTools.h"
#include "game/tools/CellsMap.h"
#include "game/tools/MathTools.h"
#include "game/tools/Waterline.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

using BoardToolsTest = FrameTest;

TEST_F(BoardToolsTest, ACellsMapKnowsNoCellBeyondItsEdge) {
    CellsMap map;
    EXPECT_FALSE(map.HasCell(0, 0));
    map.SetCells(std::vector<Vector3Int>{{-1, 0, 0}, {-1, 1, 0}, {1, 1, 0}});
    // The second corner lies one past the last cell, so x runs from -1 to 1 and y from 0 to 1.
    EXPECT_EQ(map.Area(), (CellRect{{-1, 0}, {2, 2}}));
    EXPECT_TRUE(map.HasCell(1, 1));
    EXPECT_FALSE(map.HasCell(0, 0) || map.HasCell(2, 0));
}

TEST_F(BoardToolsTest, AWaterlineSpeaksOnlyWhenItIsCrossed) {
    Waterline waterline;
    std::string heard;
    const auto above = waterline.AboveEvent.Subscribe([&] { heard += '+'; });
    const auto below = waterline.BelowEvent.Subscribe([&] { heard += '-'; });
    const auto update = waterline.UpdateEvent.Subscribe([&] { heard += '.'; });
    waterline.SetLine(2);
    waterline.Add(this);
    // The same holder counts once, so the count is still 1 and below the line of 2. The second
    // holder crosses it, raising the line to 3 crosses it back, and the removal from 2 to 1 stays
    // silent.
    waterline.Add(this);
    EXPECT_EQ(heard, "");
    waterline.Add(&heard);
    waterline.SetLine(3);
    waterline.Remove(this);
    EXPECT_EQ(heard, "+.-.");
}

TEST_F(BoardToolsTest, RectanglesArcsAndRandomPointsHaveTheirExactMeasures) {
    // Taking 8 from both sides of a width of 10 would turn it inside out, so it shrinks to its
    // middle at 5.
    EXPECT_EQ(MathTools::Enlarge({{0, 0}, {10, 2}}, -8, 1), (Rect{{5, -1}, {5, 3}}));
    const Bezier arc{{0, 0, 0}, {3, 8, 0}, {6, 0, 0}};
    EXPECT_FLOAT_EQ(arc.GetApproximateLength(1), 6);
    // With two pieces the curve is measured through its middle point (3, 4), which gives 5 + 5; a
    // single piece is just the straight line of 6.
    EXPECT_FLOAT_EQ(arc.GetApproximateLength(2), 10);
    // Equal bounds leave only the direction to chance, and the depth of the centre is dropped.
    EXPECT_NEAR(glm::distance(GameTools::RandomPositionAround({1, 2, 5}, 3, 3), Vector3(1, 2, 0)), 3, 1e-5);
}

}  // namespace
