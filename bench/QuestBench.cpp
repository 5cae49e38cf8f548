#include <list>

#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "game/actions/GameConditionTracker.h"
#include "game/merge/MergeController.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"

using namespace Game;

namespace {

// A board of 20 by 20 things with views, and a free row for merges of three.
struct CountedBoard {
    CountedBoard() {
        catalogue.AddChain("Plants", {"a", "A"});
        catalogue.AddChain("Rocks", {"c", "C"});
        catalogue["a"].view = "HealPlant_1";
        catalogue["A"].view = "HealPlant_2";
        catalogue["c"].view = "Rock_0";
        board.views = GameManager::Views::Shown;

        std::string drawing;
        for (int y = 0; y < 20; ++y, drawing += '\n')
            for (int x = 0; x < 20; ++x) drawing += y == 0 ? ". " : "c ";
        board.Start(drawing);
        Step(30);
    }

    // Every other call leaves 10,000 trackers listening, and the others none. All of them hear a merge in some way, and
    // half of them count it.
    void SwitchTrackers() {
        if (!trackers.empty()) return trackers.clear();
        constexpr const char* actions[] = {GameEvent::merge, GameEvent::get, GameEvent::collect, GameEvent::merge5,
                                           GameEvent::merge_spawn};
        for (int i = 0; i < 10'000; ++i)
            trackers.emplace_back(GameCondition{actions[i % 5], i % 2 ? "$Plants" : "C", 1'000'000}).Start();
    }

    void LayOutGroup() {
        for (GameEntity* drop : board.Layer().GetEntities(EntityType("A"))) drop->Remove();
        for (int x = 0; x < 3; ++x) board.Put("a", {x, 0});
        Step(60);
    }

    // From its first frame until its drop has landed.
    void Merge() {
        MergeController& merges = *board.Manager().mergeController;
        merges.TryMergeWithNearest(board.At({1, 0}));
        while (merges.NumBusyItems() > 0) Step(1);
    }

    void Step(int frames) {
        while (frames-- > 0) frame.Step(1.0 / 60);
    }

    Frame frame;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
    std::list<GameConditionTracker> trackers;
};

}  // namespace

BENCHMARK(ConditionTrackers) {
    CountedBoard world;
    const auto merge = [&] { world.Merge(); };
    Compare("a merge with 10,000 trackers", merge, CopyScatteredThings(25'000), 2.45, [&] {
        world.SwitchTrackers();
        world.LayOutGroup();
        world.Merge();  // the first after the switch finds the caches empty
        world.LayOutGroup();
    });

    const auto idle = [&] { world.Step(100); };
    Compare("100 idle frames with 10,000 trackers, against none", idle, idle, 1.33, [&] {
        world.SwitchTrackers();
        idle();
    });
}
