#pragma once

#include "engine/data/Types.h"
#include "game/core/GameManager.h"

// The world that a command is about; the command fails when none runs.
inline Game::GameManager& World() {
    Game::GameManager* world = Game::GameManager::current;
    if (!world || !world->GameStarted()) throw DataError("no world is running");
    return *world;
}
