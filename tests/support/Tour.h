#pragma once

#include "game/core/GameContentLayer.h"
#include "game/player/CurrencyManager.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/garden/Garden.h"
#include "tests/services/PostTest.h"

// A leg of the walk through the whole program: the test player with a new profile and a backend of its own.
struct Tour : PostTest {
    Tour() { options.seed = 1; }

    // Starts the game unless it runs, and waits for its stage.
    void Arrive() {
        if (!driver) Start();
        player.emplace(*driver);
        player->dozes = true;
        Wait(1);
    }
    void Wait(double seconds) { player->Wait(seconds); }
    void Click(std::string_view path) {
        if (!player->Click(path)) player->GiveUp(fmt::format("{} cannot be reached", path));
        Wait(0.25);
    }
    // One of the player's errands in the garden.
    void Do(bool (*errand)(Garden&)) {
        Garden garden(*player);
        if (!errand(garden)) player->GiveUp("an errand finds nothing to do");
    }
    void Until(std::string_view what, const std::function<bool()>& goal, double mostSeconds = 60) {
        player->PlayUntil(what, [&] { return Game::GameStageController::IsWorldActive() && goal(); }, mostSeconds);
    }

    static int Count(Game::EntityType type) { return World().contentLayer->EntitiesCount(type); }
    static int Purse(const std::string& currency) { return App::AppManager::currency->GetAmount(currency); }
    static bool IsIn(Game::GameLevelType type) { return Game::GameStageController::CurrentLevelType() == type; }

    std::optional<Player> player;
};
