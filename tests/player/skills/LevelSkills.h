#pragma once

#include <string>

// What a test wishes of the player about levels, through Player::Memory. Any level that it finds itself in, it plays to
// its end, and takes all that is free.
struct LevelWish {
    std::string id;     // from the garden it starts this level on the map, once
    int mostTries = 3;  // it starts over when it is stuck, and gives up after so many runs

    // How a person plays: it holds the win back for the side wishes, or does a share of its deeds without looking.
    bool wantsStars = false;
    float haste = 0;

    int failedTries = 0;
};

// The next level of the map; after the last, the one that was played least. Empty when the energy is not enough.
std::string ChooseLevel();
