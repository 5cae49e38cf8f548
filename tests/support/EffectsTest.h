#pragma once

#include "tests/support/ViewTest.h"

// A shown board on which a test looks for effects, bars and labels.
struct EffectsTest : ViewTest {
    EffectsTest() { board.Start("a a . .:4 . .\n. . . . + +\n. b . . + house"); }

    Game::GameManager& World() const { return board.Manager(); }

    // Those that play, and those that exist with the ones in the pools.
    template <class T>
    std::vector<T*> Shown() const {
        return World().Object().GetInTree<T>();
    }
    template <class T>
    int Made() const {
        return static_cast<int>(World().Object().GetInTree<T>(SceneObject::Inactive::Include).size());
    }
};
