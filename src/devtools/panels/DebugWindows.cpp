/*
 * Holds the log console's window, the loading list, and small windows for the build target and a
 * load test. LogConsole gathers lines while its window is closed; the window reads them through
 * the static instance and can be opened and closed without losing them. The two switch components
 * decide from the build configuration whether the console and the loading list become active.
 */
#include "devtools/panels/DebugWindows.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/device/Clipboard.h"
#include "engine/imgui/Widgets.h"
#include "framework/GameConfig.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"

using namespace Orvalib;

namespace App {
namespace {

constexpr std::size_t mostLogLines = 500;

// The caller must close the window with ImGui::End. Position and size apply at first use only, so
// a window that the user has moved stays where it is.
void BeginWindow(const char* title, ImVec2 position, ImVec2 size) {
    ImGui::SetNextWindowPos(position, ImGuiCond_FirstUseEver);
    ImGui::SetNextWindowSize(size, ImGuiCond_FirstUseEver);
    ImGui::Begin(title, nullptr, ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoBringToFrontOnFocus);
}

class LogWindow : public ToolWindow {
public:
    void OnGui() override {
        // A reference to the console's own lines, so "Clear log" empties the store itself and not
        // just this view.
        std::deque<LogConsole::Line>& lines = LogConsole::instance->lines;
        const ImVec2 screen = ImGui::GetIO().DisplaySize;
        // On a screen of 1280 by 720 the window starts at 150, 396 and measures 900 by 216.
        BeginWindow("Log console", {150, screen.y * 0.55f}, {std::min(900.f, screen.x - 160), screen.y * 0.3f});
        if (Gui::Button("Copy log")) {
            std::string all;
            // Takes the ordinary lines too, even while "Problems only" hides them.
            for (const LogConsole::Line& line : lines) all += line.text + '\n';
            Clipboard::SetText(all);
        }
        ImGui::SameLine();
        if (Gui::Button("Clear log")) lines.clear();
        ImGui::SameLine();
        Gui::Checkbox("Problems only", problemsOnly);
        ImGui::BeginChild("Lines");
        for (const auto& [type, words] : lines) {
            if (type == LogType::Log && problemsOnly) continue;
            using namespace Gui::Colors;
            Gui::Text(words, type == LogType::Log ? faint : type == LogType::Warning ? text : bad);
        }
        // Follows new lines only if the view already stands at the end, so a reader who has
        // scrolled up is not pulled down.
        if (ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) ImGui::SetScrollHereY(1);
        ImGui::EndChild();
        ImGui::End();
    }

private:
    bool problemsOnly = false;
};

// Switches on the log console below it in a development build.
class DebugConsoleSwitch : public Component {
public:
    void OnCreated() override {
        // The console's object may still be switched off, so the search has to include inactive
        // ones.
        auto* console = Object().FirstInTree<LogConsole>(SceneObject::Inactive::Include);
        if (console && GameConfig::buildConfig.DevBuild()) console->Object().SetActive(true);
    }
};

// Over the loading screen: every module, in green once it is ready. It ends when the first stage runs.
class LoadingTrackerOutput : public ToolWindow {
public:
    LoadingTrackerOutput() { aboveDialogs = true; }

    void OnGui() override {
        // Leaves before BeginWindow, so no window is left open without its End.
        if (!AppManager::instance->IsLoading()) return Object().SetActive(false);
        BeginWindow("Loading Tracker", {8, 8}, {320, ImGui::GetIO().DisplaySize.y - 16});
        if (Gui::Button("Copy those not ready")) CopyManagersInfo();
        ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, {0, 0});
        for (const BaseAppModule* module : AppManager::modules)
            Gui::Text(ShortClassName(typeid(*module)), Gui::Colors::Rgb(module->IsInitialized() ? 0x00FF00 : 0xFF0000));
        ImGui::PopStyleVar();
        ImGui::End();
    }

private:
    static void CopyManagersInfo() {
        std::vector<std::string> lines;
        for (const BaseAppModule* module : AppManager::modules)
            if (!module->IsInitialized()) lines.push_back("    " + ShortClassName(typeid(*module)));
        Clipboard::SetText(fmt::format("Not initialized manager:\n{}", fmt::join(lines, "\n")));
    }
};

// Switches on the loading list in a build with `console`.
class PreloaderDebug : public Component {
public:
    Ref<SceneObject> canvas;
    FIELDS(PreloaderDebug, canvas)

    void OnCreated() override { canvas->SetActive(GameConfig::buildConfig.console); }
};

}  // namespace

COMPONENT(LogConsole)
COMPONENT(DebugConsoleSwitch)
COMPONENT(LoadingTrackerOutput)
COMPONENT(PreloaderDebug)

void LogConsole::OnEnabled() {
    instance = this;
    whileEnabled += LogEvent().Subscribe([this](LogType type, std::string_view text) {
        // Lines come one at a time, so dropping the oldest at the limit keeps the count at 500 or
        // less.
        if (lines.size() == mostLogLines) lines.pop_front();
        lines.push_back({type, std::string(text)});
    });
}

void LogConsole::Toggle() {
    // The window's presence is the open state. A reopened one is new and starts with the filter
    // off.
    if (auto* window = Object().Get<LogWindow>()) window->Destroy();
    else Object().Add<LogWindow>();
}

void GameConfigDebugger::OnGui() {
    BeginWindow("Build", {170, 230}, {200, 110});
    Gui::Text("target: " + EnumTools::NameOf(GameConfig::buildConfig.target));
    ImGui::End();
}

void DragonSpawner::OnGui() {
    BeginWindow("Load test", {10, 70}, {240, 110});
    // Whether spawn holds a routine decides both the label and what a press does. At first it
    // holds none, so the button reads "resume".
    if (Gui::Button(spawn ? "pause" : "resume", 140)) {
        if (spawn) StopRoutine(spawn);
        else spawn = StartRoutine(GenerateDragons());
    }
    if (dragons > 0) Gui::Text(fmt::format("dragons: {}", dragons));
    ImGui::End();
}

Routine DragonSpawner::GenerateDragons() {
    // Has no end of its own and runs until the button stops it. It waits before it creates, so
    // after each resume a full second passes first. The count goes on across pauses and is not
    // lowered when an entity disappears.
    while (true) {
        co_await Seconds(1);
        const int x = Random::Global().Range(-10, 10), y = Random::Global().Range(-10, 10);
        Game::GameManager::current->contentLayer->Create(Game::EntityType("Keeper_1_1"), {x, y, 0});
        ++dragons;
    }
}

}  // namespace App
