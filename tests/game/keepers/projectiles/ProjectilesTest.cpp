/*
 * Follows flying things from the click that releases them to their landing, with a reload on the
 * way. The fixture adds a clock, a butterfly and a nest to the catalogue; a click on the nest or
 * clock starts the flight, and frames are stepped until it is over. The checks then count what is
 * left, so that a reload neither loses nor doubles anything.
 */
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"
#include "game/keepers/projectiles/AlarmClocks.h"
#include "tests/game/keepers/KeeperTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct ProjectilesTest : KeeperTest {
    ProjectilesTest() {
        catalogue.Add("clock").alarmClock = true;
        catalogue.Add(TechEntities::AlarmProjectile).flying = true;
        EntityDescription& butterfly = catalogue.Add("butterfly");
        butterfly.isButterfly = butterfly.flying = true;
        butterfly.butterflyHarvestCount = 2;
        EntityDescription& nest = catalogue.Add("nest");
        nest.isButterflySpawner = true;
        // Has to be the hash of the same key under which the storage is added on the next line.
        nest.butterflySpawnerStorageId = TextHash("inside");
        // The fill of 1 to 1 starts each nest with exactly one butterfly.
        nest.storages["inside"] = {.formula = DropFormula::Create("butterfly"), .initialFill{1, 1}};
    }
    int PacksIn(EntityType type) const {
        return board.Manager().storehouseController->AnySource(board.First(type))->Amount();
    }
};

}  // namespace

TEST_F(ProjectilesTest, AButterflyCopiesTheNearestGoodsWhereverTheGameIsReloaded) {
    for (const double seconds : {0.0, 0.5, 2.0}) {
        // The bush in cell 1 is nearer than the pile in cell 3, but its ground is dry, so the pile
        // is the one copied.
        board.Start("nest bush:5 . pile . . bush");
        EXPECT_TRUE(Click("nest"));
        Wait(seconds);
        board.Reload();
        for (int frames = 0; frames < 12; ++frames) frame.Step(0.7);
        // A harvest count of 2 gives two b, in cells 2 and 4 beside the pile, which keeps its own
        // pack.
        EXPECT_EQ(board.Text(), Drawn("nest bush:5 b pile b . bush"));
        EXPECT_EQ(PacksIn("pile"), 1);
        EXPECT_EQ(board.Count("butterfly") + PacksIn("nest"), 0);
    }
}

TEST_F(ProjectilesTest, AButterflyStaysInsideWithoutATargetAndVanishesWhenItLosesItsLast) {
    // The pile yields b, so this leaves the butterfly no target until a bush is put down.
    catalogue["butterfly"].butterflyExtractionBlacklist = EntityFilter::Create("b");
    board.Start("nest pile . . . . .");
    EXPECT_FALSE(Click("nest"));
    EXPECT_EQ(PacksIn("nest"), 1);

    board.Put("bush", {6, 0});
    EXPECT_TRUE(Click("nest"));
    Wait(0.5);
    board.First("bush").Remove();
    Wait(0.2);
    EXPECT_EQ(board.Count("butterfly"), 0);
}

TEST_F(ProjectilesTest, EachAlarmClockWakesAnotherSleeperAndTheSpareOneIsKept) {
    board.Start("k k home . clock clock clock");
    subscriptions += board.Manager().Get<AlarmProjectileController>()->FailedToSpawnEvent.Subscribe(
        [&](auto&) { heard.push_back("nobody"); });
    PutToBed(0);
    PutToBed(1);
    EXPECT_TRUE(Click("clock") && Click("clock"));
    EXPECT_FALSE(Click("clock"));
    EXPECT_THAT(heard, ElementsAre("nobody"));

    board.Reload();
    for (int frames = 0; frames < 10; ++frames) frame.Step(0.5);
    // Both are back at 3, so the two clocks went to different sleepers although the reload caught
    // them in flight.
    EXPECT_EQ(StaminaOf(0).current + StaminaOf(1).current, 6);
    EXPECT_EQ(board.Count("clock"), 1);
    EXPECT_EQ(board.Count(TechEntities::AlarmProjectile), 0);
}
