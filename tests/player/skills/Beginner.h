#pragma once

class Player;

// A head for the player that knows nothing yet, and shows where a newcomer is left alone. It follows the hand. Else it
// takes what shines or merges the first three alike that it sees, and never reckons ahead. At home it harvests as
// gladly, leaves small money lying to be merged, and neither tidies nor sells.
struct Beginner {
    // Who wastes opens all chests at once, taps whatever can be tapped, and merges on what the goal asks for.
    enum Habit { TapsDew, MergesDew, OnlyFollowsTheHand, Wastes };

    bool plays = false;  // in place of the sensible head
    Habit habit = TapsDew;
};

// Gives the player this head, and a newcomer's pace.
void MakeBeginner(Player& player, Beginner::Habit habit);

// Does one thing on the board. False when it sees nothing to do.
bool ActAsBeginner(Player& player);
