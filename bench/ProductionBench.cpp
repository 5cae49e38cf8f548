/*
 * Times growth and production on a board where at first all wait: a frame in which nothing falls
 * due, then a week caught up at once. It throws if the waiting frame allocates or if the seeds do
 * not all become apples.
 */
#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "game/data/TextHash.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"

using namespace Game;

namespace {

// Rows of presses with nothing to press, between rows of seeds.
struct Nursery {
    Nursery() {
        catalogue.Add("apple");
        EntityDescription& seed = catalogue.Add("seed");
        seed.growTo = DropFormula::Create("apple");
        // Even the longest, 7200, fits into the 7 * 86400 = 604,800 that PassAWeek hands on, so
        // each seed has time to ripen.
        seed.growTime = Orvalib::FloatRange(3600, 7200);
        seed.growOffline = true;

        EntityDescription& press = catalogue.Add("press");
        press.zones["near"] = {.size = 1};
        press.productionConfigs["juice"] = {.zoneHash = TextHash("near"),
                                            .whiteListFilter = EntityFilter::Create("apple")};
        Restart();
    }

    void Restart() {
        std::string drawing;
        // Each 25 make a row, so i from 0 to 24 are presses and 25 to 49 seeds: 40 rows, 500 of
        // each. The 25th ends its row with a line break instead of a space.
        for (int i = 0; i < 1000; ++i) drawing.append(i / 25 % 2 ? "seed" : "press").append(i % 25 < 24 ? " " : "\n");
        board.Start(drawing);
        frame.Step(0);
    }

    void PassAWeek() {
        for (BaseGameController* controller : board.Manager().Controllers()) controller->OnFastForward(7 * 86400);
        frame.Step(0);
    }

    Frame frame;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};

}  // namespace

BENCHMARK(Production) {
    Nursery nursery;
    const auto step = [&] { nursery.frame.Step(0.001); };
    Limit("a frame of 500 waiting producers and 500 growing plants", step, 3.87e-6);
    if (Allocations::During(step).count > 0) throw std::runtime_error("Waiting producers or growing plants allocate");

    Limit("catching up a week of them", [&] { nursery.PassAWeek(); }, 15e-3, [&] { nursery.Restart(); });
    if (nursery.board.Count("apple") != 500) throw std::runtime_error("The week has not let them grow");
}
