#pragma once

class Player;
struct LevelWish;

// Does the most promising thing for the quests of the running level: a merge, a tap, a harvest. False when it is best
// to wait. `patience` falls from 1 to 0 while the player finds nothing to do; with it fall its demands.
bool PlayLevelBoard(Player& player, const LevelWish& wish, float patience);
