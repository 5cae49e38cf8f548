#include <fmt/format.h>

#include "engine/data/Json.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameWorldState.h"
#include "game/land/MistController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/Board.h"

using namespace Game;

namespace {

Cell CellOf(const Arguments& arguments, std::size_t place) {
    return {arguments.Get<int>(place), arguments.Get<int>(place + 1), 0};
}

Entities Matching(const Arguments& arguments) {
    const EntityFilter filter = EntityFilter::Create(arguments.Get<std::string>(0, ""));
    return World().contentLayer->GetEntities([&](const GameEntity& entity) { return filter.CheckEntity(entity); });
}

void Print(Driver& driver, const GameEntity& entity) {
    const LayerInteractionComponent& place = *entity.layerInteraction;
    const Cell cell = place.LayerChild() ? place.SnapTarget() : entity.GetCell();
    const bool locked = World().gameFieldController->IsEntityLocked(entity);
    driver.Print("{} {} {}{}{}", entity.Type(), cell.x, cell.y, place.LayerChild() ? "" : " flying",
                 locked ? " locked" : "");
}

void PrintBoard(Driver& driver, const Arguments&) {
    OrderedMap<EntityType, std::string> legend;
    const BoardWords rows = WordsOf(World(), [&legend](EntityType type) {
        const int next = legend.Count();
        return legend.Contains(type) ? legend[type]
                                     : legend[type] = {char('a' + next / 26 % 26), char('a' + next % 26)};
    });

    const Vector2Int min = World().terrainLayer->Bounds().min;
    std::string heading = "    ";
    for (int x = min.x; x < min.x + std::ssize(rows.front()); ++x) heading += fmt::format(" {:<5}", x);
    driver.Print("{}", heading);
    for (int y = min.y; const auto& row : rows) driver.Print("{:>4} {:<5}", y++, fmt::join(row, " "));
    for (auto [type, name] : legend) driver.Print("{} {}", name, type);
}

void PrintSummary(Driver& driver, const Arguments&) {
    const GameManager& world = World();
    const GameFieldContentController& field = *world.gameFieldController;
    const auto closed = world.mistController->GetItems([](const MistGenerator& mist) { return !mist.opened; });
    // Scenery ground is as locked as dry land, but nobody can heal it.
    const auto dry = std::ranges::count_if(field.DryCells(),
                                           [&](Cell cell) { return !world.terrainLayer->GetCell(cell)->isDecorative; });
    driver.Print("{} cells, {} empty, {} dry; {} entities; {} closed mists", world.terrainLayer->CellsCount(),
                 field.EmptyCellCount(), dry, world.contentLayer->Count(), closed.size());
}

void PrintDigest(Driver& driver, const Arguments&) {
    GameWorldState state;
    World().SaveInto(state);
    driver.Print("{:016x}", std::hash<std::string>()(WriteJson(state)));
}

void Spawn(Driver& driver, const Arguments& arguments) {
    World();
    const EntityTypeList types(arguments.Get(3, 1), arguments.Get(0));
    const SpawnResult spawned = EntityCreator{.position = CellOf(arguments, 1)}.Spawn(types);
    if (!spawned.lefts.empty())
        throw DataError(fmt::format("{} of {} found no place", spawned.lefts.size(), types.size()));
    for (const GameEntity* entity : spawned.result) Print(driver, *entity);
}

void Remove(Driver&, const Arguments& arguments) {
    const Entities entities = World().gameFieldController->GetEntities(CellOf(arguments, 0));
    if (entities.empty()) throw DataError("nothing stands there");
    entities.back()->RemoveWithAnimation();
}

void Heal(Driver&, const Arguments& arguments) {
    TerrainLayer& terrain = *World().terrainLayer;
    const Cell cell = CellOf(arguments, 0);
    if (!terrain.HasCell(cell)) throw DataError("there is no ground");
    if (arguments.words.size() > 2) terrain.SpendHeal(cell, arguments.Get<int>(2));
    else terrain.ForceHeal(cell);
}

const DriverCommands commands{
    {"world", "prints how many cells, entities and mists the world has", PrintSummary},
    {"entities [FILTER]", "prints entities with their cells",
     [](Driver& driver, const Arguments& arguments) {
         for (const GameEntity* entity : Matching(arguments)) Print(driver, *entity);
     }},
    {"count [FILTER]", "prints how many entities match",
     [](Driver& driver, const Arguments& arguments) { driver.Print("{}", Matching(arguments).size()); }},
    {"board", "prints the ground as text, with the marks of tests/fixtures/Board.h", PrintBoard},
    {"digest", "prints a number that changes with anything the world would save", PrintDigest},
    {"spawn TYPE X Y [COUNT]", "drops entities onto the nearest free places", Spawn},
    {"remove X Y", "removes what stands on a cell", Remove},
    {"heal X Y [AMOUNT]", "spends heal on a cell, or heals it whatever it needs", Heal},
};

}  // namespace
