#pragma once

#include <compare>
#include <cstdint>

// A moment on one clock. Moments of different clocks neither compare nor convert. Files hold a moment as its number.
template <class Clock, class Number>
struct Moment {
    Number value = 0;  // since the clock's beginning

    // Saves hold 0 for a moment that was never set.
    bool IsSet() const { return value != 0; }

    auto operator<=>(const Moment&) const = default;
    Moment operator+(Number span) const { return {value + span}; }
    Moment operator-(Number span) const { return {value - span}; }
    Moment& operator+=(Number span) { return *this = *this + span; }
    Number operator-(Moment earlier) const { return value - earlier.value; }
};

using RealMoment = Moment<struct RealClock, double>;            // seconds, nothing stops them
using EngineMoment = Moment<struct EngineClock, double>;        // seconds, scaled by the engine's time scale
using GameMoment = Moment<struct GameClock, double>;            // engine seconds that stand still under a time lock
using UnixMoment = Moment<struct UnixClock, std::int64_t>;      // milliseconds of the device's clock
using ServerMoment = Moment<struct ServerClock, std::int64_t>;  // milliseconds of the server's clock

// What the clocks show in the running frame. Only the frame moves them; a test may set them as it likes.
struct Clocks {
    static constexpr double fixedStep = 0.02;  // engine seconds

    RealMoment real;
    EngineMoment engine;
    GameMoment game;
    UnixMoment unixTime;

    std::int64_t frameCount = 0;  // the first frame is 1

    double realDelta = 0;
    double engineDelta = 0;
    double gameDelta = 0;

    double timeScale = 1;
    bool gameLocked = false;

    void Advance(double seconds, UnixMoment now) {
        ++frameCount;
        unixTime = now;
        realDelta = seconds;
        engineDelta = seconds * timeScale;
        gameDelta = gameLocked ? 0 : engineDelta;
        real = real + realDelta;
        engine = engine + engineDelta;
        game = game + gameDelta;
    }
};

inline constinit Clocks clocks;
