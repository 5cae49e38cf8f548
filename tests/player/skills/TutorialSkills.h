#pragma once

class Player;

// What a test wishes of the player in the garden, through Player::Memory.
struct LessonWish {
    // It lifts mists, and when no arrow points anywhere it taps, hatches and harvests.
    bool learns = false;
};

// A tap, double tap or drag anywhere on the screen, or the back key.
void Fumble(Player& player);
