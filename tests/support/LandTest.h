#pragma once

#include "app/AppManager.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/GameTerritoryManager.h"
#include "game/land/MistController.h"
#include "tests/support/BoardTest.h"

// A drawn board with tables of mists and territories, which begin empty. The keepers k3 and k5 have that much power.
struct LandTest : BoardTest {
    LandTest() {
        for (const int force : {3, 5}) {
            Game::EntityDescription& keeper = catalogue.Add(fmt::format("k{}", force));
            keeper.mistRemoveForce = force;
            keeper.flying = true;
        }
    }
    ~LandTest() override { board.End(); }

    void AddMists(const std::string& rows) {
        fogs.AddTable("Name,Territory,ForceRequired,Premium,KeyRequired\n" + rows, "mists");
    }
    Game::MistController& Mists() const { return *board.Manager().mistController; }
    Game::MistGenerator& Mist(std::string_view name) const { return *Mists().TryGetMist(name); }

    App::FogOfWarManager& fogs = modules.Blank(App::AppManager::fogOfWar);
    App::GameTerritoryManager& territories = modules.Blank(App::AppManager::territories);
    Lines heard;
    Subscriptions listening;
};
