#pragma once

#include "engine/core/Random.h"
#include "game/core/GameContentLayer.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/FrameTest.h"

// A player who does anything at any moment: it drags, taps, uses second fingers, pauses the game and leaves it. It
// prefers to put like on like, or little would merge.
class Monkey {
public:
    // One seed, or those of MONKEY_SEEDS=FIRST-LAST, which lets more monkeys play than the suite does.
    static std::vector<int> Seeds();

    explicit Monkey(int seed) : random(seed) {}

    bool OnceIn(int frames) { return random.Range(0, frames) == 0; }
    // Some entity that is in no orb; null when none is accepted.
    Game::GameEntity* Any(const std::function<bool(const Game::GameEntity&)>& accepts);

    // Once a frame.
    void Play();
    // Lifts its fingers and lets the game run.
    void Rest();

private:
    void TogglePause();
    void Press();
    void Release();
    Vector2 Somewhere();

    Random random;
    Vector2 finger{};
    bool down = false;
};

// What the player thinks of as things: neither mists, nor sparks, nor the orbs that come and go around them.
bool IsThing(const Game::GameEntity& entity);

// What is wrong with the things of a world that has been left alone for a while.
Lines Disorder();
