#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/core/Frame.h"

using Lines = std::vector<std::string>;

// Keeps the log of a test. An error or exception that the test does not take fails it.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();

    Lines TakeErrors() { return std::exchange(errors, {}); }
    Lines TakeWarnings() { return std::exchange(warnings, {}); }
    Lines TakeInfos() { return std::exchange(infos, {}); }

private:
    static inline LogCapture* current = nullptr;

    LogSink before;
    Lines errors, warnings, infos;
};

// A running game with nothing in it.
struct FrameTest : testing::Test {
    static constexpr double frameTime = 1.0 / 60;

    void Step(int frames = 1) {
        for (; frames > 0; --frames) frame.Step(frameTime);
    }
    void Wait(double seconds) { Step(static_cast<int>(std::lround(seconds / frameTime))); }

    LogCapture log;
    Frame frame;
    SceneObject& object = frame.Root().AddChild("object");
};
