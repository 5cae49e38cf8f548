#pragma once

#include <fmt/format.h>

#include "game/core/messages/EntityMessageController.h"
#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"
#include "tests/support/BoardTest.h"

// A board for things that hold others, all in a storage "inside".
struct StorageTest : BoardTest {
    static inline const int inside = Game::TextHash("inside");

    // It begins with so many rolls, gives one for each click, and vanishes once it is empty.
    Game::EntityDescription& AddChest(Game::EntityType type, std::string_view formula, int packs = 1) {
        Game::EntityDescription& chest = catalogue.Add(type);
        chest.storages["inside"] = {.formula = Game::DropFormula::Create(formula), .initialFill{packs, packs}};
        chest.extractors = {{.message = Game::EntityMessage::click, .storage = "inside"}};
        chest.emptyStorageDestroyer = true;
        return chest;
    }

    // It makes an "a" every minute, holds three, and gives one for each click.
    Game::ManufactureProperties& AddHive() {
        Game::EntityDescription& hive = catalogue.Add("hive");
        hive.storages["inside"] = {.size = 3};
        hive.extractors = {{.message = Game::EntityMessage::click, .storage = "inside"}};
        return hive.manufactures["work"] = {{60, 60}, Game::DropFormula::Create("a"), {}, "inside"};
    }

    Game::StorehouseController& Storehouses() const { return *board.Manager().storehouseController; }
    Game::EntityStorage& Inside(Game::EntityType type) const { return *Storehouses().AnySource(board.First(type)); }

    // "[a a] [b]"
    std::string Held(Game::EntityType type) const {
        Lines packs;
        for (const Game::EntityPack& pack : Inside(type).content)
            packs.push_back(fmt::format("[{}]", fmt::join(TypesOf(pack), " ")));
        return fmt::to_string(fmt::join(packs, " "));
    }

    bool Click(Game::EntityType type) const {
        return board.Manager().messages->SendMessage(Game::EntityMessage::click, board.First(type));
    }

    // On the wall clock, in one frame.
    void Pass(int seconds) {
        clocks.unixTime = clocks.unixTime + seconds * std::int64_t{1000};
        Step();
    }
};
