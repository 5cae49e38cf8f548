/*
 * Runs the worlds that the game ships, the garden, the last level and the event islands, through
 * load, mist opening and save. The entity count is held against the design, and drawings from
 * before and after a restart against each other.
 */
#include "app/assets/ResourcesProvider.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/MistController.h"
#include "game/stage/StageMergeTool.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

struct ShippedWorldsTest : FrameTest {
    // Loads the design, lifts its mists, and takes it through a save.
    void Check(const GameStageConfig& stage) {
        SCOPED_TRACE(stage.id);
        const GameWorldState& design = stage.World()->initialState;
        // The board works on a copy, because the design is compared with the result further down.
        board.Start(design.Copy());
        MistController& mists = *board.Manager().mistController;
        mists.ForEach([&](MistGenerator& mist) { mists.OpenAtOnce(mist); });
        EXPECT_EQ(board.Layer().Count(), design.layer.map.Count());
        for (auto [cell, ground] : board.Terrain().GetAllCells()) EXPECT_LE(board.Field().GetEntities(cell).size(), 1u);

        const std::string before = board.Text();
        board.Reload();
        EXPECT_EQ(board.Text(), before);
    }

    // Declared before the board, so the modules are there when it is built and are destroyed after
    // it.
    RealModules modules;
    Board board;
};

TEST_F(ShippedWorldsTest, EveryDesignedEntityComesOntoACellOfItsOwnAndStaysThere) {
    Check(App::ResourcesProvider::LevelFactory->Garden());
    Check(*App::ResourcesProvider::LevelFactory->GetLevels().back());
    for (const EventLocationConfig* island : App::ResourcesProvider::LevelFactory->GetEventLocations()) Check(*island);
}

TEST_F(ShippedWorldsTest, ARestartNeitherTakesFromTheGardenNorAddsToIt) {
    const GameWorldState& design = App::ResourcesProvider::LevelFactory->Garden().World()->initialState;
    const auto restart = [&] {
        GameWorldState saved;
        board.Manager().SaveInto(saved);
        // Does what a new start of the game does: the save is merged with the shipped design, and
        // the board begins again from the outcome.
        board.Start(StageMergeTool::Merge(saved, design).state);
    };
    board.Start(design.Copy());
    // This restart comes while the mists are still closed, so what they cover must neither be lost
    // nor doubled by the merge.
    restart();
    MistController& mists = *board.Manager().mistController;
    mists.ForEach([&](MistGenerator& mist) { mists.OpenAtOnce(mist); });
    EXPECT_EQ(board.Layer().Count(), design.layer.map.Count());

    // As merges on them would: the dead cells live, and what stood there is gone.
    for (const CellTerrainModel& ground : design.terrain.models) {
        // Just the super dry cells are emptied, since the design still has entities there that a
        // merge could wrongly bring back.
        if (!ground.superDry) continue;
        board.Terrain().ForceHeal(ground.position);
        for (GameEntity* entity : board.Field().GetEntities(ground.position)) entity->Remove();
    }
    const std::string played = board.Text();
    // The second round catches a merge that is right once but drifts when its own result is merged
    // again.
    for (int restarts = 0; restarts < 2; ++restarts) {
        restart();
        EXPECT_EQ(board.Text(), played);
    }
}

}  // namespace
