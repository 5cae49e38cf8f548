#pragma once

#include <optional>

#include "engine/device/DataFolder.h"
#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"

// A running game with nothing in it but a data folder, which outlasts its restarts.
struct DeviceTest : testing::Test {
    DeviceTest() { Restart(); }

    void Quit() { frame.reset(); }
    void Restart() {
        frame.emplace();
        DataFolder::Open(data.path);
    }
    void Step(int frames = 1) {
        for (; frames > 0; --frames) frame->Step(FrameTest::frameTime);
    }
    void Wait(double seconds) { Step(static_cast<int>(std::lround(seconds / FrameTest::frameTime))); }

    LogCapture log;
    TempFolder data;
    std::optional<Frame> frame;
};
