#pragma once

#include <random>

#include "tests/player/longrun/Witness.h"

class Driver;
class Player;
struct Diary;

// What goes wrong during one run of the program in a visit, and the checks that the game bears it. The same seed
// brings the same accidents.
class Accidents {
public:
    // Milliseconds by which the device's clock is off in the diary's next visit: none, or a day either way.
    static std::int64_t ClockError(const Diary& diary);

    // `kill` ends the program, and is called between two frames.
    Accidents(Driver& driver, Diary& diary, Witness& witness, double visitSeconds, std::function<void()> kill);

    // Now and then the language changes, or the game goes to the background.
    void BetweenTurns(Player& player);
    // Call it before the program ends, however it does.
    void Testify(Witness::Ending ending);

private:
    void AfterFrame();
    bool IsBackendGone() const;
    void CheckTimers() const;
    void CheckEvents() const;
    void Count(const std::string& accident);
    double Chance() { return std::uniform_real_distribution()(dice); }
    double Seconds() const;  // of the visit

    Driver& driver;
    Diary& diary;
    const double visitSeconds;
    const std::function<void()> kill;
    std::mt19937 dice;
    Witness& witness;

    double outageBegin = 0, outageEnd = 0;  // seconds of the visit
    bool isBackendGone = false;
    RealMoment backendChange;
    RealMoment killTime, nextMishap, nextResize, nextCheck;
    bool killsAtDeed = false;
    std::optional<std::int64_t> killFrame;
    Subscriptions listening;
};
