#pragma once

#include "tests/support/FrameTest.h"

// The things of these tests note what they do, and the test compares the notes.
inline Lines seen;
inline void Note(std::string line) { seen.push_back(std::move(line)); }

struct CoreTest : FrameTest {
    CoreTest() { seen.clear(); }

    // What happened in one frame.
    Lines Step(double seconds = 0.125) {
        seen.clear();
        frame.Step(seconds);
        return std::exchange(seen, {});
    }
};

template <class Waiting>
Routine WaitOnce(std::string name, Waiting wait) {
    co_await wait;
    Note(name);
}
