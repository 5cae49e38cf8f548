#pragma once

#include "game/core/GameEntity.h"

class Player;
struct LevelWish;

namespace Game {
class IEntitySource;
}

// Does the most promising thing for the quests of the running level: a merge, a tap, a harvest. False when it is best
// to wait. `patience` falls from 1 to 0 while the player finds nothing to do; with it fall its demands.
bool PlayLevelBoard(Player& player, const LevelWish& wish, float patience);

// What a tap would take things out of, or none. A purple star opens only at home.
const Game::IEntitySource* TryGetGoods(const Game::GameEntity& thing);
