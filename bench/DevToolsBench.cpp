#include <imgui/imgui.h>

#include "app/AppManager.h"
#include "bench/Bench.h"
#include "devtools/cheats/CheatManager.h"
#include "devtools/panels/ControlPanel.h"
#include "devtools/stats/StatisticsStorageManager.h"
#include "devtools/stats/Stats.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/TempFolder.h"

using namespace App;

// Every component of the developer tools that is switched on.
static std::vector<Component*> EnabledTools() {
    std::vector<Component*> tools{AppManager::cheatManager, AppManager::stats, AppManager::controlPanelManager,
                                  AppManager::statisticsStorageManager, Orvalib::StatsRenderingPrefs::instance};
    for (Component* each : Ref(AppManager::instance->Object().FindChild("DevTools"))->GetInTree<Component>())
        tools.push_back(each);
    for (Component* each : Frame::Current().Root().GetInTree<ToolWindow>()) tools.push_back(each);
    std::erase_if(tools, [](const Component* each) { return !each->IsEnabled(); });
    return tools;
}

// A player's build, against the same game with all tools switched off by force. While the letter lies open the world
// stands still, so the frames are alike and cheap enough for a small cost to show.
BENCHMARK(DevToolsOff) {
    const TempFolder data;
    Driver driver(
        {.data = data.path, .offline = true, .config = R"({"tutorial": true, "android": {"type": "release"}})"},
        [](const std::string&) {});
    driver.Run("start; wait 20");
    const std::vector<Component*> tools = EnabledTools();
    const auto frames = [&](bool withTools) {
        for (Component* tool : tools) tool->SetEnabled(withTools);
        for (int frame = 0; frame < 200; ++frame) driver.program.frame.Step(0);
    };
    Compare(
        "200 frames of a player's build, against those without the tools", [&] { frames(true); },
        [&] { frames(false); }, 1.1);
    const auto allocations = [&](bool withTools) {
        frames(withTools);
        return static_cast<double>(Allocations::During([&] { frames(withTools); }).count);
    };
    AtMost("what the tools allocate in those frames", allocations(true) - allocations(false), 0, "blocks");
    AtMost("ImGui contexts in a player's build", ImGui::GetCurrentContext() ? 1 : 0, 0, "");
}
