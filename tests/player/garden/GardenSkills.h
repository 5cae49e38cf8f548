#pragma once

class Player;

// What a test wishes of the player in the garden, through Player::Memory.
struct GardenWish {
    // It plays the garden as a sensible person does, and at such a person's pace: it follows the quests, merges by
    // fives, keeps its keepers busy, and spends what it earns. It never pays with real money.
    bool tends = false;
    bool playsLevels = true;  // between its chores, while the energy lasts
    double secondsBeforeLevel = 240;
};

// Does one thing on the board of the running stage, for that stage's quests. False when there is nothing to do.
bool TendBoard(Player& player);
