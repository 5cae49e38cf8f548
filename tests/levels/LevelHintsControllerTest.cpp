/*
 * Plays levels in a driven world and checks where the helping hand points. One test lets a player
 * that does nothing but follow the hand finish levels; the others lay out a small board with Play
 * commands, let time pass with wait, and then ask the arrows controller or the PickController what
 * is being shown.
 */
#include "app/assets/ResourcesProvider.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/designs/LevelFactory.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "levels/GameLevelControllers.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/player/skills/Beginner.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

struct LevelHintsTest : GameTest {
    LevelHintsTest() {
        options.config = R"({"tutorial": false})";
        options.seed = 1;
    }
    // One thing of the type with arrows is enough. The answer is also false when the board holds
    // no such thing, so a false result does not prove that the thing was there.
    static bool PointsAt(EntityType type) {
        return std::ranges::any_of(World().contentLayer->GetEntities(type),
                                   [](const GameEntity* each) { return World().arrowsController->HasArrows(*each); });
    }
};

TEST_F(LevelHintsTest, WhoOnlyFollowsTheHandWinsAllStars) {
    Play("start");
    for (const GameLevelConfig* config : App::ResourcesProvider::LevelFactory->GetLevels()) {
        if (!config->helpingHand) continue;
        const std::string level = config->id;
        Play("level " + level);
        // A new player for each level keeps longestIdle a figure of this level alone.
        Player player(*driver);
        MakeBeginner(player, Beginner::OnlyFollowsTheHand);
        player.PlayUntil(level, [] { return GameStageController::current->IsComplete(); });
        EXPECT_EQ(GameLevelController::Current()->CalculateLevelStars(), 3) << level;
        EXPECT_LT(player.longestIdle, 30) << level;
    }
}

TEST_F(LevelHintsTest, TheHandLeadsToTheGoalOnlyWhenNoStarIsLeft) {
    const auto pointsAtGoal = [this] {
        Play("wait 14");
        return PointsAt("FruitTree_2");
    };
    Play("level 5; sweep; spawn FruitTree_2 -1 -1 3");
    EXPECT_FALSE(pointsAtGoal()) << "the wind brings dew for the last star";
    // Reverses the condition of the first check: with the three star quests done, the same
    // question must get the opposite answer.
    Play("quest-done star_1; quest-done star_2; quest-done star_3; wait 1; sweep $Stars,$PurpleStars");
    EXPECT_TRUE(pointsAtGoal());
}

TEST_F(LevelHintsTest, TheHandLeadsToDewAlsoOnHealedLandForTheStarThatCountsTaps) {
    Play("level 7; quest-done star_1; quest-done star_3; sweep");
    // Leaves no dry cell, so dry land cannot be what draws the hand to the dew. Of the three star
    // quests only star_2 is still open.
    for (const Cell cell : World().gameFieldController->DryCells()) World().terrainLayer->ForceHeal(cell);
    Play("spawn HealItem_0 0 0; spawn Shell_1 -1 2 3; wait 14");
    const GameEntity* shown = World().Get<PickController>()->hand.thing.Get();
    // Ends the test when the hand holds nothing, since the next line dereferences the pointer.
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Type(), "HealItem_0");
}

TEST_F(LevelHintsTest, TheHandComesAlsoToWhoTapsOnAndOnButMergesNothing) {
    Play(
        "level 3; sweep; spawn Star_0 -1 2; spawn Coin_0 -3 1 8; quest-done star_1; quest-done star_2; quest-done "
        "star_3");
    // Checks at 0, 3 and 6 seconds, with a tap after each. The check after the loop comes at about
    // 13 seconds, though the last pause between taps is just 4.
    for (int seconds = 0; seconds < 9; seconds += 3) {
        EXPECT_FALSE(PointsAt("Star_0")) << seconds;
        Play("tapthing Coin_0; wait 3");
    }
    Play("tapthing Coin_0; wait 4");
    EXPECT_TRUE(PointsAt("Star_0")) << "its light heals what is left";
}

}  // namespace
