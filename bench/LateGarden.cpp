/*
 * Grows a garden as a player has it late in the game, and hands out copies of its data folder. The
 * growing drives the real game by script and lets the test player tend the result. It happens when
 * a folder is first asked for, and later ones only copy. A visit then opens the game on such a
 * copy, starts offers and clears the dialogs away.
 */
#include "bench/LateGarden.h"

#include "app/AppManager.h"
#include "app/VirtualClock.h"
#include "app/assets/AssetType.h"
#include "engine/content/Content.h"
#include "engine/data/Json.h"
#include "framework/utils/TimeTools.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/TerritoryKeyController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/garden/GardenSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
namespace fs = std::filesystem;

namespace {

void PrintErrors(LogType type, std::string_view text) {
    if (type >= LogType::Error) PrintAll(type, text);
}

void Tend(Player& player, double seconds) {
    player.Memory<GardenWish>() = {.tends = true, .playsLevels = false};
    // The end is checked only between turns, so the last one may run past it.
    for (const RealMoment end = clocks.real + seconds; clocks.real < end;) player.TakeTurn();
}

void RestoreTheLand(Driver& driver) {
    driver.Run("unmist; wait 1");
    // Decorative ground is left as it is; all other cells are healed without the play that it
    // would take.
    for (const auto [cell, ground] : World().terrainLayer->GetAllCells())
        if (!ground.isDecorative) World().terrainLayer->ForceHeal(cell);
    driver.Run("wait 5; sweep");
    for (const TerritoryKey* key : World().Get<TerritoryKeyController>()->GetItems())
        driver.Run(fmt::format("revive {}; wait 10", key->territory));
}

void DropAnywhere(const EntityTypeList& types) {
    // Needs an empty cell, so callers must leave room. The cell is where the spawning starts.
    EntityCreator{.position = World().gameFieldController->TryGetRandomEmptyCell().value()}.Spawn(types);
}

// The things of the sample world "restored", and two of every keeper.
void MoveIn() {
    GameWorldConfig sample;
    ReadJson(sample, Content::Current().Get(App::AssetType::LevelAsset, "restored"), "restored");
    const EntityFactory& catalogue = EntityFactory::Current();
    // Mists would cover the land again, and things with a territory key belong to the territories,
    // so both are left out.
    for (const auto [id, type] : sample.initialState.layer.map)
        if (type != TechEntities::Mist && catalogue.GetEntityDescription(type)->territoryKey.empty())
            DropAnywhere({type});
    for (const EntityType keeper : catalogue.GetTypes([&](auto& kind) { return catalogue.IsKeeper(kind.entityType); }))
        DropAnywhere({keeper, keeper});
}

// With the small kinds of every chain that stands in the garden, two at a time.
void FillAllCellsBut(int cellsLeft) {
    // Only items of one cell whose chain is already present are chosen, so the filling brings in
    // no new chain. The list must not be empty, since the loop takes a remainder by its size.
    const EntityTypeList kinds = EntityFactory::Current().GetTypes([](const EntityDescription& kind) {
        return kind.InLayer() && kind.category == EntityCategory::Item && kind.size == Vector2Int(1) &&
               World().contentLayer->HasEntities(kind.chainType);
    });
    // Two things go in at a time, so the loop can end one cell below the goal: from 101 empty
    // cells it goes to 99 when 100 should be left.
    for (std::size_t i = 0; World().gameFieldController->EmptyCellCount() > cellsLeft; ++i)
        DropAnywhere(EntityTypeList(2, kinds[i % kinds.size()]));
}

void Grow(const fs::path& data) {
    GameOnFolder game(data);
    Driver& driver = game.driver;
    Player player(driver);
    RestoreTheLand(driver);
    MoveIn();
    // The 100 cells give the player room to work in. What the tending has freed is filled again
    // afterwards, down to 25.
    FillAllCellsBut(100);
    driver.Run("wallet Coin 5000; wallet Gem 300; event-qualify festival; event-qualify october; away 259200");
    Tend(player, 30 * 60);  // takes the rewards for all that is new
    FillAllCellsBut(25);
    // A game on this folder, or on a copy of it, starts five hours after the growing has ended.
    App::VirtualClock::SetStart(data, clocks.unixTime + 5 * Orvalib::TimeTools::HOUR);
}

const TempFolder grown;  // made before any benchmark runs, so that all share it

}  // namespace

GameOnFolder::GameOnFolder(const fs::path& data)
    : sink(SetLogSink(PrintErrors)), driver({.data = data, .backend = "local", .seed = 1}, [](const std::string&) {}) {}

LateGardenFolder::LateGardenFolder() {
    const char* kept = std::getenv(variable);
    // The shared folder is empty only for the first caller. With the variable set, nothing is
    // grown at all.
    if (!kept && fs::is_empty(grown.path)) Grow(grown.path);
    // Each user gets a copy, so that playing in one garden does not change what the next one
    // starts with.
    fs::copy(kept ? kept : grown.path, path, fs::copy_options::recursive);
}

LateGardenVisit::LateGardenVisit() {
    game.driver.Run("sale StarterPack; sale BundleCoins; wait 1");
    // Dialogs can follow one another, so they are hidden at each check until the start button is
    // there and none is open.
    game.driver.WaitUntil("the HUD", [] {
        App::AppManager::dialogManager->HideAll();
        return Player::Find("startLevelBtn/button") && !App::AppManager::dialogManager->HasDialog();
    });
    // A folder kept from elsewhere may hold another garden, so what follows is demanded only of
    // the one grown here.
    if (std::getenv(LateGardenFolder::variable)) return;
    // Without these widgets a benchmark would measure a lighter HUD and still pass, so their
    // absence stops it.
    for (const char* widget : {"eventWidgets/festival", "eventWidgets/october", "saleWidgets/StarterPack"})
        if (!Player::Find(widget)) throw std::runtime_error(fmt::format("The late garden's HUD lacks {}", widget));
    constexpr int leastEntities = 550;  // the long run's gardens of day 60 hold 439 to 589
    if (const int count = World().contentLayer->Count(); count < leastEntities)
        throw std::runtime_error(fmt::format("The late garden has only {} entities", count));
}

void LateGardenVisit::Play(double seconds) { Tend(player, seconds); }
