/*
 * Checks that spawned things take their cells at once while their showing is worked off one a
 * frame, and that what finds no room comes in an orb.
 */
#include "game/land/goods/EntitySpawnController.h"

#include "tests/game/land/storage/StorageTest.h"

using namespace Game;

namespace {

using Spawning = StorageTest;

TEST_F(Spawning, AllIsThereAtOnceAndShowsItselfOneAFrame) {
    board.Start(". . .");
    EntitySpawnController& spawner = *board.Manager().Get<EntitySpawnController>();
    int glows = 0;
    const Subscription counting = spawner.GlowEvent.Subscribe([&](GameEntity&) { ++glows; });
    const Entities created = spawner.Spawn(EntityTypeList{"house", "a", "b", "c"});
    EXPECT_EQ(board.Text(), Drawn("b c a"));
    EXPECT_EQ(Held("Orb"), "[house]");

    created[1]->Remove();
    // The removed one still takes its turn, so four steps empty the queue, but only three things
    // glow.
    for (const int busy : {3, 2, 1, 0}) {
        Step();
        EXPECT_EQ(spawner.NumBusyItems(), busy);
    }
    EXPECT_EQ(glows, 0);
    Wait(0.25);
    EXPECT_EQ(glows, 3);
}

TEST_F(Spawning, AtAPlaceEitherAllLandsOrAllComesInAnOrb) {
    board.Start(". . .");
    // The second pair finds one cell free, so neither of the two lands.
    for (int i = 0; i < 2; ++i) board.Manager().Get<EntitySpawnController>()->SpawnAtPosition({"a", "a"}, {2, 0, 0});
    EXPECT_EQ(board.Text(), Drawn(". a a"));
    EXPECT_EQ(Held("Orb"), "[a a]");
}

}  // namespace
