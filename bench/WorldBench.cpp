#include <fmt/format.h>

#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameWorldState.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/LargeGarden.h"
#include "tests/fixtures/RealModules.h"

using namespace Game;

namespace {

constexpr int columns = 100, rows = 50, typeCount = 200;

// Of 5,000 cells, the first `entities` of a fixed scatter hold one.
struct LargeWorld {
    explicit LargeWorld(int entities) {
        for (int i = 0; i < typeCount; ++i) catalogue.Add(TypeOf(i));
        catalogue.Add("house").size = {2, 2};

        std::string ground;
        for (int i = 1; i <= columns * rows; ++i) ground += i % columns ? ". " : ".\n";
        board.Start(ground);
        for (int i = 0; i < entities; ++i) {
            const int place = i * 1237 % (columns * rows);
            board.Put(TypeOf(i), {place % columns, place / columns});
        }
        frame.Step(0);
    }

    static EntityType TypeOf(int number) { return fmt::format("Flowerbed_{}", number % typeCount); }

    Frame frame;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};

}  // namespace

BENCHMARK(WorldRoom) {
    struct Goals {
        int entities;
        double roomForAFlowerbed, roomForAHouse, spawning;
    };
    for (const Goals& goal : {Goals{4000, 3.3e-6, 28e-6, 40e-6}, Goals{4950, 0.26e-6, 1.2e-6, 11e-6}}) {
        LargeWorld world(goal.entities);
        const GameFieldContentController& field = world.board.Field();
        const Cell middle{columns / 2, rows / 2, 0};
        for (const auto& [type, most] : {std::pair{LargeWorld::TypeOf(0), goal.roomForAFlowerbed},
                                         std::pair{EntityType("house"), goal.roomForAHouse}})
            Limit(
                fmt::format("room for a {} among {} entities", type, goal.entities),
                [&] { Keep(field.FindPlaceFor(type, middle)); }, most);
        Limit(
            fmt::format("spawning and removing one among {} entities", goal.entities),
            [&] { EntityCreator{.position = middle}.SpawnSingle(LargeWorld::TypeOf(0)).result.front()->Remove(); },
            goal.spawning, [&] { world.frame.Step(0); });
    }
}

BENCHMARK(WorldLoad) {
    Frame frame;
    RealModules modules;
    Board board;
    board.Start(LargeGarden().initialState);
    const std::string text = board.Save();

    std::optional<GameWorldState> state;
    const auto forget = [&] {
        board.End();
        frame.Step(0);
        state.emplace();
    };
    const auto load = [&] {
        ReadJson(*state, text, "world");
        board.Start(std::move(*state));
    };
    Compare("from the text of 4,000 entities to the first frame", load, CopyScatteredThings(400'000), 2.6, forget);
}
