#pragma once

#include <filesystem>

// How the visits of a long run are played.
struct VisitPlan {
    std::filesystem::path data;
    double minutes = 13;
    bool aloud = false;  // the player tells each deed
};

// Starts the game on the data folder at the hour of the diary's next visit, lets the test player play, ends the game
// and writes the diary. Logged errors and a player who is stuck become faults in the diary. An accident may
// kill the process instead: the diary then counts a restart, and the next call goes on with the same visit.
void PlayVisit(const VisitPlan& plan);
