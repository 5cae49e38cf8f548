/*
 * Follows dew from the moment it is set free to the ground it heals. SpawnHealPowers splits an
 * amount into sparks, each flying to a target chosen by the rules that GetCellsToBeHealed makes
 * visible; a spark with heal left flies on, and what no ground takes becomes points. Most tests
 * draw a row of cells, where a number after a colon is the heal a cell still needs, ~ is mist, !
 * dead ground and _ water. The last three play the real game to check the same rules on its maps.
 */
#include "game/land/HealPowerController.h"

#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/land/TerrainController.h"
#include "game/merge/ScoreController.h"
#include "game/touch/PickController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"
#include "tests/support/MergeTest.h"

using namespace Game;

namespace {

struct HealTest : MergeTest {
    HealPowerController& Heal() const { return *board.Manager().healPowerController; }
    int Score() const { return board.Manager().Get<ScoreController>()->TotalScore(); }
    // Stops after 30 s even if a spark is still active, so a heal without end fails the checks
    // that follow instead of hanging the test.
    void Settle() {
        for (int second = 0; second < 30 && Heal().HasActivePower(); ++second) Wait(1);
        Step(3);
    }
};

}  // namespace

TEST_F(HealTest, MuchHealMakesFewSparksThatServeThreeCellsInTurn) {
    // Amount, sparks and share of each. 17 makes 8 sparks of 2 and 63 makes 2 of 31, so the odd 1
    // is on none of them here.
    for (const auto& [heal, count, share] : {std::tuple(1, 1, 1), {15, 15, 1}, {17, 8, 2}, {63, 2, 31}}) {
        board.Start(". . .:99 .:99 .:99 .:99");
        Heal().SpawnHealPowers(heal, {});
        ASSERT_EQ(Heal().NumItems(), count);
        for (int i = 0; const HealPower* spark : Heal().GetItems()) {
            EXPECT_EQ(spark->healAmountLeft, share);
            // The targets go round cells 2, 3 and 4, the nearest three; cell 5 is dry as well but
            // gets no spark.
            EXPECT_EQ(spark->target, Cell(2 + i++ % 3, 0, 0));
        }
    }
}

TEST_F(HealTest, HealGoesToDryGroundThenToDeadGroundAndTheRestBecomesPoints) {
    const struct {
        const char *what, *before;
        int heal;
        const char* after;
        int score;
    } cases[] = {
        {"it flies on", ". .:1 a:2 .:1 .:5", 6, ". . a . .:3", 60},
        {"a large spark falls apart", ". .:2 .:2 .:2 .:90", 64, ". . . . .:32", 60},
        {"the rest becomes points", ". .:2", 5, ". .", 20 + 3},
        {"dead ground comes last", ". .! .:2 .:2 .:2", 3, ". .! .:1 .:1 .:1", 0},
        {"and turns it into points, too", ". .!", 3, ". .!", 3},
    };
    for (const auto& [what, before, heal, after, score] : cases) {
        board.Start(before);
        Heal().SpawnHealPowers(heal, {});
        Settle();
        EXPECT_EQ(board.Text(), Drawn(after)) << what;
        EXPECT_EQ(Score(), score) << what;
    }
}

TEST_F(HealTest, MoreHealIsNeededUntilWhatFliesToDryGroundSuffices) {
    board.Start(". .:2 .! .:9~");
    Heal().SpawnHealPowers(2, {});
    // Of the two sparks one goes to the dry cell, which needs 2, so one more is missing.
    EXPECT_TRUE(Heal().IsMoreHealNeeded()) << "half of it flies to dead ground";
    Heal().SpawnHealPowers(1, {});
    // The 9 under mist are not counted, or far more heal would still be needed.
    EXPECT_FALSE(Heal().IsMoreHealNeeded());
    Settle();
    EXPECT_FALSE(Heal().IsMoreHealNeeded());
}

TEST_F(HealTest, PriorityComesFirstAndMistNever) {
    board.Start(". .:1~ .:1 .:1 .:1");
    Heal().SetPriorityTargets({{1, 0, 0}, {4, 0, 0}}, this);
    // Cell 1 has priority but lies under mist and is passed over. Cell 4 comes first, and the
    // second place goes to cell 2, the nearest without priority.
    EXPECT_EQ(Heal().GetCellsToBeHealed({}, 2), (Cells{{4, 0, 0}, {2, 0, 0}}));
    // Priorities are kept under the owner given when they were set, so the same pointer has to be
    // handed in to clear them.
    Heal().ClearPriorityTargets(this);
    EXPECT_EQ(Heal().GetCellsToBeHealed({}, 1), (Cells{{2, 0, 0}}));
}

TEST_F(HealTest, DewWakesWhatItLiesBesideBeforeBareGround) {
    board.Start(".:1 .:1 .:1 .:1\n.:1 . .:1 a:1\na:1 .:1 .:1 .:1");
    // The a at 0 2 touches the origin only at a corner, while bare dry cells lie straight beside
    // it, yet the a is chosen. The other a, two cells away, is farther.
    EXPECT_EQ(Heal().GetCellsToBeHealed({1, 1, 0}, 1), (Cells{{0, 2, 0}}));
}

TEST_F(HealTest, DewCrossesWaterOnlyOnceItsOwnLandIsGreen) {
    // In the first row the dry cell beyond the water is 2 away and the one on the dew's own land
    // 8, and still the latter wins. In the second row nothing on the own land is dry, so the dew
    // crosses.
    for (const auto& [land, shore, target] : {std::tuple(".:1 . . . . . . . . _ .:1", 8, 0), {". . . . _ .:1", 3, 5}}) {
        board.Start(land);
        EXPECT_EQ(Heal().GetCellsToBeHealed({shore, 0, 0}, 1), (Cells{{target, 0, 0}})) << land;
    }
}

TEST_F(HealTest, DewFliesFirstToWhatThePlayerHasTappedLastOfAllThatSleepsOnItsLand) {
    board.Start(". .:1 a:1 b:1 _ .:1 c:1");
    const auto tap = [this](EntityType type) {
        board.Manager().Get<PickController>()->EntityClickEvent.Raise(board.First(type), false);
    };
    // From cell 0, where without a tap the bare ground in cell 1 would be nearest.
    const auto target = [this] { return Heal().GetCellsToBeHealed({}, 1).front().x; };
    tap("b");
    board.Manager().Get<PickController>()->PointClickEvent.Raise({1, 0, 0}, false);
    EXPECT_EQ(target(), 3) << "bare ground is not meant";
    board.Reload();
    // The tap is part of what is saved, so b is still the target after loading.
    EXPECT_EQ(target(), 3);
    tap("a");
    EXPECT_EQ(target(), 2);
    // Waking a makes its tap void, and the earlier one on b does not come back: a replaced it.
    Heal().ForceHealCell({2, 0, 0});
    tap("a");
    EXPECT_EQ(target(), 1) << "it is awake";
    tap("c");
    EXPECT_EQ(target(), 1) << "it is beyond the water";
    for (const int x : {1, 3}) Heal().ForceHealCell({x, 0, 0});
    // The tap on c was kept all along. Now it counts, and c in cell 6 goes before the nearer bare
    // cell 5.
    EXPECT_EQ(target(), 6) << "its own land is green";
}

TEST_F(HealTest, DewIsCalledOnlyToWhereNoLessonAndNoWaterKeepItFrom) {
    const struct {
        const char *what, *board;
        Cells lesson;
        bool isCalled;
    } cases[] = {
        {"it is on the same land", "b . .:1 a:1", {}, true},
        {"a lesson wants it elsewhere", "b . .:1 a:1", {{2, 0, 0}}, false},
        {"that lesson has what it wants", "b . .:0 a:1", {{2, 0, 0}}, true},
        {"all that could set dew free is beyond the water", ". a:1 _ b", {}, false},
        {"all others sleep, too", ". b:1 a:1", {}, false},
    };
    for (const auto& [what, drawing, lesson, isCalled] : cases) {
        board.Start(drawing);
        Heal().SetPriorityTargets(lesson, this);
        const GameEntity& sleeper = board.First("a");
        // Without a tap the answer is no in each case, so the second check shows the effect of the
        // tap.
        EXPECT_FALSE(Heal().IsDewCalledTo(sleeper.GetCell())) << "before the tap";
        board.Manager().Get<PickController>()->EntityClickEvent.Raise(board.First("a"), false);
        EXPECT_EQ(Heal().IsDewCalledTo(sleeper.GetCell()), isCalled) << what;
    }
}

TEST_F(HealTest, ASparkFindsANewCellAfterLosingItsOwnAndAfterALoad) {
    board.Start(". . . . .:1 .:1 .:1");
    Heal().SpawnHealPowers(1, {});
    Step(3);
    Heal().ForceHealCell({4, 0, 0});
    Step(3);
    board.Reload();
    Settle();
    // Cell 4 was healed by force and cell 5 by the spark, which found it after losing its target.
    // Cell 6 stays dry, so the reload has not doubled the spark.
    EXPECT_EQ(board.Text(), Drawn(". . . . . . .:1"));
}

TEST_F(HealTest, AClickUsesDewUpOnceItsGroundIsHealed) {
    catalogue["c"].healSource = 2;
    board.Start("c c:2 .");
    const auto click = [this](int x) {
        return board.Manager().messages->SendMessage(EntityMessage::click, board.At({x, 0}));
    };
    // Refused while the ground under this c is dry. The 2 heal of the other c are just what it
    // needs, so the same click succeeds later.
    EXPECT_FALSE(click(1));
    EXPECT_TRUE(click(0));
    Settle();
    EXPECT_TRUE(click(1));
    EXPECT_EQ(board.Text(), Drawn(". . ."));
}

TEST_F(HealTest, AClickOnDryGroundShowsWhatItNeedsWhereHealCanReachIt) {
    board.Start(". .:2 .:2~ .:2! .# _");
    subscriptions += board.Terrain().ShowBarEvent.Subscribe(
        [this](const CellTerrainModel& cell, bool) { heard.push_back(fmt::format("bar {}", cell.position.x)); });
    subscriptions += board.Manager().Get<TerrainController>()->LockedCellClickedEvent.Subscribe(
        [this](Cell cell) { heard.push_back(fmt::format("locked {}", cell.x)); });
    // Points are off the cell's middle on purpose: 0.6 has to be rounded to cell 1, not cut down
    // to 0.
    for (int x = 0; x < 6; ++x) board.Manager().Get<PickController>()->PointClickEvent.Raise({x - 0.4f, 0, 0}, false);
    // Green ground in cell 0 answers nothing. The cells under mist, dead or in water report the
    // click as locked but show no bar, as heal cannot reach them.
    EXPECT_EQ(heard, (Lines{"bar 1", "locked 1", "locked 2", "locked 3", "locked 4", "locked 5"}));
}

TEST_F(HealTest, AClickOnALargeThingThatSleepsShowsWhatItsGroundStillNeeds) {
    catalogue["a"].size = {2, 2};
    // The plus signs are the other cells of the large a. Only the one at 1 0 is dry, so a single
    // bar is expected and not one for each of the four cells.
    board.Start("+ +:2\n+ a");
    subscriptions += board.Terrain().ShowBarEvent.Subscribe([this](const CellTerrainModel& cell, bool) {
        heard.push_back(fmt::format("{} {}", cell.position.x, cell.position.y));
    });
    board.Manager().Get<PickController>()->EntityClickEvent.Raise(board.First("a"), false);
    EXPECT_EQ(heard, (Lines{"1 0"}));
}

TEST_F(HealTest, InACrowdOfSparksWhatIsLeftOverJoinsOneThatFlies) {
    board.Start(". .:1 . . . . . . .:200");
    // Aims one new spark by giving its target priority, then overwrites what it carries, so that
    // each spark's load and goal are known.
    const auto spawnOne = [this](int heal, Cell target) {
        Heal().SetPriorityTargets({target}, this);
        Heal().SpawnHealPowers(1, {});
        for (HealPower* spark : Heal().GetItems())
            if (spark->target == target) spark->healAmountLeft = heal;
    };
    for (int i = 0; i < HealPowerController::ITEMS_LIMIT; ++i) spawnOne(1, {8, 0, 0});
    spawnOne(6, {1, 0, 0});
    int newSparks = 0;
    // Listens only from here on, so sparks made by the set-up are not counted, only those that
    // would split off later.
    subscriptions += board.Layer().EntityCreatedEvent.Subscribe([&](GameEntity&) { ++newSparks; });
    Settle();
    EXPECT_EQ(newSparks, 0);
    // The last spark leaves 1 of its 6 in cell 1, and the other 5 join those bound for cell 8.
    // From 200 to 179 are 21, that is 5 and the 16 of the crowd, so this number changes with
    // ITEMS_LIMIT.
    EXPECT_EQ(board.Text(), Drawn(". . . . . . . . .:179"));
}

TEST_F(GameTest, DewWakesALargeThingThatWasTappedAndNothingElseAlsoAfterALevel) {
    Play(
        "start; unmist MistGazebo_01; unmist MistGazebo_02; unmist MistGreenhouse_01; wait 1; tapthing Flowerbed_6; "
        "level 1; garden");
    World().healPowerController->SpawnHealPowers(80, {});
    Play("wait 20");
    // The line ends after the position, without the word locked, so the flowerbed is awake. Its
    // tap was made before the level was visited.
    EXPECT_THAT(Play("entities Flowerbed_6"), testing::ElementsAre("Flowerbed_6 9 -6"));
}

// The player reads over a sleeper that it is the first to get dew.
TEST_F(GameTest, DewFliesToWhatItIsCalledToFromEverywhereOnThatLand) {
    for (const char* stage : {"start", "level 18"}) {
        Play(stage);
        const GameFieldContentController& field = *World().gameFieldController;
        const TerrainLayer& terrain = *World().terrainLayer;
        HealPowerController& dew = *World().healPowerController;
        int called = 0, notCalled = 0;
        const Subscription tapped =
            World().terrainLayer->ShowBarEvent.Subscribe([&](const CellTerrainModel& ground, bool isCalled) {
                ++(isCalled ? called : notCalled);
                // When dew is promised, the first target from each unlocked cell on that land has
                // to be among the cells marked as wanted.
                for (const auto [cell, model] : terrain.GetAllCells())
                    if (isCalled && field.IsCellUnlocked(cell) && field.LandOf(cell) == field.LandOf(ground.position))
                        EXPECT_THAT(terrain.wanted, testing::Contains(dew.GetCellsToBeHealed(cell, 1).front()))
                            << stage;
            });
        for (const GameEntity* sleeper : field.GetEntities()) World().Get<TerrainController>()->ShowWhatWakes(*sleeper);
        // Both answers have to occur, or the checks in the listener might not have run at all.
        EXPECT_GT(called, 10) << stage;
        EXPECT_GT(notCalled, 0) << stage;
    }
}

TEST_F(GameTest, DewThatWasDroppedOnASleeperWakesThatAndNotWhatWasTappedBefore) {
    Play(
        "start; tapcell 5 1; spawn HealItem_1 -1 -2; wait 1; dragcell -1 -2 -5 -3; wait 1; tapthing HealItem_1; wait "
        "4");
    // The drop on this sleeper outweighs the earlier tap on 5 1, so the next dew goes here.
    EXPECT_FALSE(World().terrainLayer->IsLocked({-5, -3, 0}));

    // Dead ground takes none, and what falls back over the river stays on its bank: nothing speaks of pouring it there.
    for (const char* drop : {"level 20; wait 1; spawn HealItem_1 -2 -2; wait 1; dragcell -2 -2 -1 2; wait 0.5",
                             "design garden; unmist; wait 3; look -7 -1 8; spawn HealItem_1 -4 0; wait 1; dragcell -4 "
                             "0 -9 2 0.6; wait 0.5"}) {
        Play(drop);
        EXPECT_THAT(Play("labels"), testing::Contains("Only on green land")) << drop;
        EXPECT_THAT(World().terrainLayer->wanted, testing::IsEmpty()) << drop;
    }
}
