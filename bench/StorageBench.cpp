/*
 * Times hives that fill their storages: a frame while they fill, a week caught up in one step, and
 * a frame once they are full. The order matters, as the last measurement uses the board that the
 * week has left.
 */
#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "framework/utils/TimeTools.h"
#include "game/land/storage/StorehouseController.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"

using namespace Game;

namespace {

constexpr int hiveCount = 500, hiveSize = 5;

struct Apiary {
    Apiary() {
        catalogue.AddChain("Honeys", {"drop", "jar"});
        EntityDescription& hive = catalogue.Add("hive");
        hive.storages["inside"] = {.size = hiveSize};
        hive.manufactures["work"] = {{900, 1200}, DropFormula::Create("drop:9,jar"), {}, "inside"};
        hive.extractors = {{.message = EntityMessage::click, .storage = "inside"}};
        Restart();
    }

    void Restart() {
        std::string drawing;
        // Counts from 1 so that each 25th hive ends its row, which gives 20 rows of 25.
        for (int i = 1; i <= hiveCount; ++i) drawing += i % 25 ? "hive " : "hive\n";
        board.Start(drawing);
        frame.Step(0);
    }

    void PassAWeek() {
        // The clock itself jumps, and the step of no length after it makes the frame work off the
        // week.
        clocks.unixTime = clocks.unixTime + 7 * Orvalib::TimeTools::DAY;
        frame.Step(0);
    }

    int Packs() const {
        int packs = 0;
        board.Manager().storehouseController->ForEach([&](Storehouse& held) { packs += held.First()->Amount(); });
        return packs;
    }

    Frame frame;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};

}  // namespace

BENCHMARK(Storages) {
    Apiary apiary;
    const auto step = [&] { apiary.frame.Step(0.001); };
    Limit("a frame of 500 filling storages", step, 1.74e-6);
    if (Allocations::During(step).count > 0) throw std::runtime_error("Filling storages allocate");

    Limit("catching up a week of 500 storages", [&] { apiary.PassAWeek(); }, 5.1e-3, [&] { apiary.Restart(); });
    // 500 hives with 5 each make 2,500 packs; the last round ends with a week, not a restart.
    if (apiary.Packs() != hiveCount * hiveSize) throw std::runtime_error("The week has not filled them");
    Limit("a frame of 500 full storages", step, 5.83e-6);
}
