#include <fmt/format.h>

#include "app/AppManager.h"
#include "devtools/cheats/CheatManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityFactory.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using namespace Game;

namespace {

Cell CellAt(const Arguments& arguments, std::size_t place) {
    return {arguments.Get<int>(place), arguments.Get<int>(place + 1), 0};
}

EntityTypeList Rolled(const Arguments& arguments, std::size_t place) {
    return DropFormula::Create(arguments.Get(place)).GenerateResult();
}

void PrintHeld(Driver& driver, const Arguments& arguments) {
    const EntityFilter filter = EntityFilter::Create(arguments.Get<std::string>(0, ""));
    World().storehouseController->ForEach([&](const Storehouse& storehouse) {
        const GameEntity& entity = *storehouse.entity;
        if (!filter.CheckEntity(entity)) return;
        std::string line = fmt::format("{} {} {}:", entity.Type(), entity.GetCell().x, entity.GetCell().y);
        for (const auto [nameHash, storage] : storehouse.storageMap)
            for (const EntityPack& pack : storage.content) line += fmt::format(" [{}]", fmt::join(TypesOf(pack), " "));
        driver.Print("{}", line);
    });
}

void Pack(Driver&, const Arguments& arguments) {
    const EntityPack content = PackOf(Rolled(arguments, 3));
    if (!World().Get<EntityContainerController>()->CreateContainer(arguments.Get(0), content, CellAt(arguments, 1)))
        throw DataError("nothing was packed");
}

void Sell(Driver&, const Arguments& arguments) {
    const Entities entities = World().gameFieldController->GetEntities(CellAt(arguments, 0));
    if (entities.empty()) throw DataError("nothing stands there");
    World().Get<EntitySaleController>()->Sell(*entities.back());
}

void Wallet(Driver& driver, const Arguments& arguments) {
    driver.Run("start");
    const CurrencyManager& wallet = *AppManager::currency;
    if (arguments.words.size() > 1)
        return App::RunCheat(App::CheatDataSetCurrency{arguments.Get(0), arguments.Get<int>(1)});
    if (!arguments.words.empty()) return driver.Print("{}", wallet.GetAmount(arguments.Get(0)));
    for (const auto [id, config] : wallet.configs) driver.Print("{} {}", id, wallet.GetAmount(id));
}

void Sweep(Driver&, const Arguments& arguments) {
    const EntityFilter filter = EntityFilter::Create(arguments.Get<std::string>(0, ""));
    for (GameEntity* entity : World().contentLayer->GetEntities())
        if (entity->description.draggable && filter.CheckEntity(*entity)) entity->Remove();
}

// A hive is given hours to fill, and what the game would fill gets two shells.
void OpenAll(Driver& driver, const Arguments& arguments) {
    const Cell cell = CellAt(arguments, 0);
    for (const auto [type, description] : EntityFactory::Current().Descriptions()) {
        if (!std::ranges::count(description.extractors, EntityMessage::click, &ExtractionProperties::message)) continue;
        driver.Run("sweep");
        const Ref holder = World().contentLayer->Create(type, cell);
        IEntitySource& inside = *World().Get<ExtractionController>()->TryGetEntitySource(*holder, EntityMessage::click);
        if (!description.manufactures.IsEmpty()) driver.Run("frames 1; away 14400");
        else if (inside.IsEmpty()) inside.Add(PackOf(DropFormula::Create("Shell_1*2")));
        driver.Run("wait 1");
        AppManager::dialogManager->HideAll();  // in so many days an offer may come, once the hands are at rest
        driver.Run("wait 0.5");

        EntityTypeList given;
        const Subscription watching = World().Get<ExtractionController>()->SpilledEvent.Subscribe(
            [&](const Extractor::Rule&, const Entities& things) { given = TypesOf(PackOf(things)); });
        const Vector2 seen = IsometricWorld::current->GlobalToGrid({Vector2(holder->Object().Position()), 0});
        driver.Run(fmt::format("tapcell {} {}; wait 0.2", seen.x, seen.y));
        if (given.empty()) throw DataError(fmt::format("{} gave nothing", type));
        const int left = holder && !holder->destroyed ? inside.Amount() : 0;
        driver.Print("{} gave {}; {} packs left", type, fmt::join(given, " "), left);
    }
}

const DriverCommands commands{
    {"open-all X Y", "clears the board for each type that a tap empties, and taps one on this cell", OpenAll},
    {"holds [FILTER]", "prints the packs inside entities", PrintHeld},
    {"pack TYPE X Y FORMULA", "makes an orb or a gift box with one roll in it", Pack},
    {"grant FORMULA", "gives one roll, as if it had been bought",
     [](Driver&, const Arguments& arguments) { World().Get<EntitySpawnController>()->Spawn(Rolled(arguments, 0)); }},
    {"sell X Y", "sells what stands on a cell", Sell},
    {"wallet [CURRENCY [AMOUNT]]", "prints the purse or one currency of it, or sets that", Wallet},
    {"sweep [FILTER]", "removes whatever the player could move", Sweep},
};

}  // namespace
