/*
 * Creates two entities in one frame and removes one of them again: the created report must name
 * both, while the removed report names Pine_0 alone, even though it came and went between two
 * frames.
 */
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "tests/support/GameTest.h"

using namespace Game;
using namespace testing;

TEST_F(GameTest, WhatComesAndGoesInAFrameIsReportedTogether) {
    Play("start; frames 3; events entitiesCreated entitiesRemoved");
    GameContentLayer& layer = *GameManager::current->contentLayer;
    layer.Create("Rock_0", Cell());
    layer.Create("Pine_0", Cell(1, 0, 0))->Remove();
    EXPECT_THAT(Play("frames 3"),
                ElementsAre(AllOf(HasSubstr("entitiesCreated"), HasSubstr("Rock_0"), HasSubstr("Pine_0")),
                            AllOf(HasSubstr("entitiesRemoved"), Not(HasSubstr("Rock_0")), HasSubstr("Pine_0"))));
}
