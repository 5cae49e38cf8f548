/*
 * Plays the whole game through text commands and looks into the running garden in between. Unlike
 * on a plain test board, moves and removals take time here, so the tests check the state during an
 * animation as well as after it. The last test compares digests of separate runs.
 */
#include "game/core/board/CellConflictSolver.h"
#include "game/core/view/ViewComponent.h"
#include "tests/fixtures/Board.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The real garden, where things take time to arrive and to vanish.
struct ShownWorldTest : GameTest {
    ShownWorldTest() { Play("start"); }

    GameManager& World() { return *GameManager::current; }
    // Counts on the garden having room, as the result is used without a check.
    Cell FreeCell() { return *World().gameFieldController->FindPlaceFor("Flowerbed_0", {}); }
};

TEST_F(ShownWorldTest, WhatIsPushedAsideIsHeldForTheWholeWay) {
    const Cell cell = FreeCell();
    // Two entities share one cell on purpose, which gives the solver a conflict to settle.
    const Entities both = World().contentLayer->Create({"Flowerbed_0", "Flowerbed_1"}, cell);
    CellConflictSolver& solver = *World().Get<CellConflictSolver>();
    Play("wait 1");
    solver.Solve(cell);
    Play("frames 2");
    // The entity has to be held until it has arrived, or something else could move it on its way.
    EXPECT_TRUE(solver.IsEntityBusy(*both[0]));
    Play("wait 1");
    EXPECT_FALSE(solver.IsEntityBusy(*both[0]));
    EXPECT_LT(glm::distance(both[0]->Position(), Vector3(both[0]->layerInteraction->SnapTarget())), 1e-4f);
}

TEST_F(ShownWorldTest, ARemovedEntityFreesItsCellAtOnceAndIsSeenALittleLonger) {
    const Cell cell = FreeCell();
    const Ref<GameEntity> entity = World().contentLayer->Create("Flowerbed_0", cell);
    entity->RemoveWithAnimation();
    // The cell is free at once, while the reference still holds: the object lives on until its
    // animation is over.
    EXPECT_TRUE(entity && World().gameFieldController->IsCellEmpty(cell));
    Play("wait 2");
    EXPECT_FALSE(entity);
}

TEST_F(ShownWorldTest, HealingIsReported) {
    const Cells dry = World().gameFieldController->DryCells();
    // Dry cells may include some that are healed already, and healing one of those would report
    // nothing new.
    const Cell cell =
        *std::ranges::find_if(dry, [&](Cell of) { return !World().terrainLayer->GetCell(of)->IsHealed(); });
    EXPECT_THAT(Play(fmt::format("events healing; heal {} {}", cell.x, cell.y)),
                ElementsAre(AllOf(HasSubstr("healing"), HasSubstr(R"("force":true)"))));
}

struct SameSeedTest : GameTest {
    Lines DigestOf(std::uint64_t seed) {
        // Each run gets an empty data folder, so no save of an earlier run can influence the
        // digest. Quit comes before the folder goes out of scope.
        const TempFolder fresh;
        options.data = fresh.path;
        options.seed = seed;
        Start();
        const Lines digest = Play("start; spawn Flowerbed_0 0 0 4; wait 0.5; digest");
        Quit();
        return digest;
    }
};

TEST_F(SameSeedTest, GivesTheSameGarden) {
    const Lines first = DigestOf(5);
    EXPECT_EQ(DigestOf(5), first);
    // Another seed must change the digest, or the equality above would prove nothing.
    EXPECT_NE(DigestOf(6), first);
}

}  // namespace
