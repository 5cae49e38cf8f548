#pragma once

// What a test wishes of the player about live events, through Player::Memory. Their notices it always reads, and what
// it can take or pay for in their windows it always takes.
struct EventWish {
    bool takesPart = false;  // it opens the festival when a gift waits, and sails to the island once
    double secondsBeforeSailing = 0, secondsOnIsland = 200;
};
