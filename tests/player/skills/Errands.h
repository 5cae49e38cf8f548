#pragma once

#include <string>

class Player;

// What the skills for errands in the garden have in common.

// In the garden, with no dialog open and no lesson that holds the board.
bool IsFreeInGarden();

// True at most once in so many seconds for each errand, so that one that fails does not take all turns.
bool IsTimeFor(Player& player, const std::string& errand, double seconds);

// Clicks the object and waits for the dialog of this template. False when that is not on top by then.
bool OpenDialog(Player& player, std::string_view buttonPath, std::string_view dialog);
bool IsOnTop(std::string_view dialog);
