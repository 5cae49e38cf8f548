/*
 * Times merging on a crowded board: finding a group, the frame in which fifty merging things
 * arrive, and the frames that lead up to it. The search repeats on one board, while a merge uses
 * up its group, so each of its rounds starts from a new world.
 */
#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "game/merge/MergeController.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"

using namespace Game;

namespace {

// 40 by 40 cells: a group of fifty in one corner, the upper half full of other things, the lower half dry.
struct FullBoard {
    FullBoard() {
        catalogue.AddChain("Plants", {"a", "A"});
        catalogue["a"].view = "HealPlant_1";
        catalogue["a"].mergeableSpawnHealPower = Orvalib::IntRange(3);
        catalogue["A"].view = "HealPlant_2";
        catalogue["A"].level = 2;
        catalogue["HealPower"].view = "HealPower";
        catalogue.Add("c").view = "Rock_0";
        board.views = GameManager::Views::Shown;

        std::string drawing;
        // Row and column pick the thing: 10 columns by 5 rows give the 50 of the group, and the
        // rows from 20 on hold c:9.
        for (int y = 0; y < 40; ++y, drawing += '\n')
            for (int x = 0; x < 40; ++x) drawing += y >= 20 ? "c:9 " : x < 10 && y < 5 ? "a " : "c ";
        board.Start(drawing);
        Step(30);
    }

    MergeController& Merges() const { return *board.Manager().mergeController; }
    void Step(int frames) {
        while (frames-- > 0) frame.Step(1.0 / 60);
    }

    Frame frame;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};

}  // namespace

BENCHMARK(MergeGroup) {
    FullBoard world;
    MergeCombination group = *world.Merges().TryCreateCombination(world.board.At({4, 2}));
    Limit(
        "finding a group of 50 among 1,600",
        [&] { world.Merges().CombinationHandler().UpdateCombination(group, MergeType::automatic); }, 9.86e-6);
}

// With views and effects, none of which has been made before.
BENCHMARK(MergeOfFifty) {
    std::optional<FullBoard> world;
    const auto begin = [&] {
        world.emplace();
        world->Merges().TryMergeWithNearest(world->board.At({4, 2}));
    };

    begin();
    int arrival = 0;
    // Counts the frames until the group is gone. If it goes in step 20, arrival is 20: the setup
    // then takes 19 steps and the measured one is the 20th, which holds as long as each new world
    // plays alike.
    for (; world->board.Count("a") > 0; ++arrival) world->Step(1);

    Limit(
        "50 things: the frame of their arrival", [&] { world->Step(1); }, 4.1e-3,
        [&] { begin(), world->Step(arrival - 1); });
    Limit("50 things: all frames before it together", [&] { world->Step(arrival - 1); }, 315e-6, begin);
}
