#pragma once

// What a test wishes of the player about all that comes from outside the board, through Player::Memory.
struct ServiceWish {
    bool fetches = false;  // the daily gift and the mail
};
