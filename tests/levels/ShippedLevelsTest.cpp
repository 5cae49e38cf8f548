/*
 * Lets the test player win levels by touch, and checks abilities that this depends on. The fixture
 * gathers level ids and keeps the share that belongs to its parameter, so the parameterized test
 * plays a different batch in each instance. The remaining tests set up small boards to see that
 * the player follows arrows and sends keepers to work, and that the open info panel covers no
 * playable cell.
 */
#include "app/assets/ResourcesProvider.h"
#include "engine/ui/Canvas.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/designs/LevelFactory.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/touch/InputTools.h"
#include "levels/GameLevelControllers.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

// Both the divisor in the constructor and the end of the instantiated range, so each id falls to
// exactly one instance: with 12, instance 1 takes places 1, 13, 25 and so on. There must be at
// least this many levels, or an instance would have none and fail its first assertion.
constexpr int batches = 12;

// The levels of the map and those before the garden, dealt out so that tests can run side by side.
struct ShippedLevels : GameTest, testing::WithParamInterface<int> {
    ShippedLevels() {
        options.config = R"({"tutorial": false})";
        options.seed = 1;
        Play("start");
        LevelFactory& factory = *App::ResourcesProvider::LevelFactory;
        // Holds an id once even if both loops below find it. Its order must be the same in each
        // instance, or the dealing would skip some levels and repeat others.
        OrderedSet<std::string> all;
        for (const GameLevelConfig* level : factory.GetLevels()) all.Add(level->id);
        // Follows nextLevel until the factory knows no such level, so the chain must not lead back
        // into itself.
        for (auto* lesson = factory.TryGetLevel("before_garden_level_1"); lesson;
             lesson = factory.TryGetLevel(lesson->nextLevel))
            all.Add(lesson->id);
        int place = 0;
        for (const std::string& id : all)
            if (place++ % batches == GetParam()) levels.push_back(factory.TryGetLevel(id));
    }

    std::vector<const GameLevelConfig*> levels;
};

TEST_P(ShippedLevels, AreWonByTouches) {
    ASSERT_FALSE(levels.empty());
    // With three timers the inner loop wins the level twice by command and leaves the third race
    // to the player. With one timer or none it does not run.
    for (const GameLevelConfig* level : levels) {
        // Of the races against the clock, the last has the least time.
        for (int race = 1; race < std::ssize(level->timeLevelConfig.timers); ++race)
            Play(fmt::format("level \"{}\"; win", level->id));
        Play(fmt::format("profile LevelsProgress 24; level \"{}\"", level->id));
        const auto isWon = [] {
            // The world is asked for first, so that the current stage is not used while no world
            // is active.
            return GameStageController::IsWorldActive() && GameStageController::current->IsComplete();
        };
        Player(*driver).PlayUntil(level->id + " is won", isWon, 2000);
    }
}

INSTANTIATE_TEST_SUITE_P(All, ShippedLevels, testing::Range(0, batches));

TEST_F(GameTest, ThePlayerFollowsArrowsAlsoBeyondTheScreen) {
    options.config = R"({"tutorial": false})";
    Play(
        "start; sweep; spawn Shell_0 -3 0; spawn Shell_0 -1 0; spawn Shell_0 -2 2; spawn Coin_2 -2 -1; look 8 -8; wait "
        "0.5");
    Player player(*driver);
    Play("arrows merge3 Shell_0");
    player.PlayUntil("they are merged", [&] { return Play("count Shell_1") == Lines{"1"}; }, 20);
    Play("arrows; arrows tap Coin_2");
    // Any amount but 0 counts as collected, which works only if the wallet holds no coins
    // beforehand.
    player.PlayUntil("it is collected", [&] { return Play("wallet Coin") != Lines{"0"}; }, 20);
}

TEST_F(GameTest, ThePlayerSendsAKeeperWhereArrowsAskForWork) {
    options.config = R"({"tutorial": false})";
    for (const char* arrow : {"harvest", "double_tap", "drag_keeper"}) {
        Play("start; sweep; spawn Grass_1 -2 0; spawn Keeper_1_1 -4 2; wait 0.5");
        bool harvested = false;
        // Harvests with the trigger freeBehaviour do not count, as they would happen without the
        // player's help. The flag is declared before the subscription and so outlives it.
        const Subscription watching = World().harvestController->HarvestSuccessEvent.Subscribe(
            [&](auto&, auto&, JobTrigger trigger) { harvested |= trigger != JobTrigger::freeBehaviour; });
        Play(fmt::format("arrows; arrows {} Grass_1", arrow));
        Player(*driver).PlayUntil(arrow, [&] { return harvested; }, 40);
    }
    Play("arrows; sweep; spawn Wood_3 -2 0; spawn Keeper_1_3 -4 2; wait 0.5; arrows build Wood_3");
    Player(*driver).PlayUntil("it is built", [&] { return Play("count Wood_3") == Lines{"0"}; }, 90);
}

// The widest and the deepest boards.
TEST_F(GameTest, NoCellOfALevelLiesUnderTheOpenInfoPanel) {
    options.config = R"({"tutorial": false})";
    Play("start");
    for (const char* screen : {"1600 900", "1200 900", "900 1600"})
        for (const char* level : {"2", "12", "24"}) {
            Play(fmt::format(
                "screen {}; level {}; wait 0.3; spawn HealPlant_3 0 0; wait 0.4; tapthing HealPlant_3; wait 0.4",
                screen, level));
            // Without an open panel nothing would cover the cells and the checks below would prove
            // nothing.
            ASSERT_TRUE(Player::Find("infoPanel/panel"));
            for (const auto [cell, ground] : World().terrainLayer->GetAllCells()) {
                // Tests the one point that the cell's position maps to, not its whole area.
                const Vector2 point = InputTools::WorldToScreen(IsometricWorld::current->GridToGlobal(Vector3(cell)));
                const SceneObject* cover = ground.isDecorative ? nullptr : Canvases::Current().ObjectAt(point);
                // The message is put together only when the check fails, so cover is not null
                // where its path is read. Decorative cells have a null cover and pass.
                EXPECT_FALSE(cover) << screen << ", level " << level << ": " << cover->Path();
            }
            Play("win");  // or the next visit would go on with this screen's camera
        }
}

}  // namespace
