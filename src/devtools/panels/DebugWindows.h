#pragma once

#include <deque>

#include "engine/core/Log.h"
#include "engine/imgui/ToolWindow.h"

// Small windows for developers. The start scene holds the log console and the loading list; the cheat menu opens the
// others.
namespace App {

// Keeps the last lines of the log, and shows them in a window on request. It is active in development builds only.
class LogConsole : public Component {
public:
    struct Line {
        LogType type;
        std::string text;
    };

    static inline LogConsole* instance = nullptr;

    void Toggle();

    std::deque<Line> lines;

    void OnEnabled() override;
    void OnDisabled() override { instance = nullptr; }
};

class GameConfigDebugger : public ToolWindow {
public:
    void OnGui() override;
};

// A load test: while it runs, a keeper appears every second.
class DragonSpawner : public ToolWindow {
public:
    void OnGui() override;

private:
    Routine GenerateDragons();

    int dragons = 0;
    RoutineRef spawn;
};

}  // namespace App
