/*
 * Creates two things with the same base speed, one of them with an altitude, and checks that only
 * that one floats and gets its own speed.
 */
#include "game/keepers/WingsController.h"

#include "game/core/GameContentLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "tests/support/BoardTest.h"

using namespace Game;

using WingsTest = BoardTest;

TEST_F(WingsTest, OnlyWhatHasAnAltitudeFloatsAndHasItsOwnSpeed) {
    catalogue["bird"].altitude = 0.5f;
    catalogue["bird"].baseSpeed = catalogue["c"].baseSpeed = 3;
    board.Start(". .");
    const GameEntity& bird = *board.Manager().contentLayer->Create("bird", Cell(0, 0, 0));
    const GameEntity& thing = *board.Manager().contentLayer->Create("c", Cell(1, 0, 0));
    Step();

    EXPECT_EQ(bird.isometric->Altitude(), 0.5f);
    EXPECT_EQ(thing.isometric->Altitude(), 0);
    EXPECT_EQ(board.Manager().Get<WingsController>()->GetBaseSpeed(bird), 3);
    // The catalogue gives c a speed of 3 as well, but without an altitude it counts as 1.
    EXPECT_EQ(board.Manager().Get<WingsController>()->GetBaseSpeed(thing), 1);
}
