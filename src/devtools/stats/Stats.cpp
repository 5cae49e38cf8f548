#include "devtools/stats/Stats.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/imgui/Widgets.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/keepers/rest/KeepersCountRestrictController.h"
#include "game/stage/GameStageController.h"
#include "levels/GameLevelControllers.h"
#include "levels/StatisticsController.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

namespace Orvalib {
namespace {

constexpr double sampleInterval = 0.25;
constexpr const char* FPS_KEY = "__Stats_Prefs_FPS";
constexpr const char* MEMORY_INFO_KEY = "__Stats_Prefs_Memory_Info";
constexpr const char* MEMORY_USAGE_KEY = "__Stats_Prefs_Memory_Usage";

void Store(bool& shown, const char* key, bool value) {
    shown = value;
    Preferences::Current().SetInt(key, value);
}

// A dark plate keeps it readable over the HUD.
void DrawLine(float y, float fontSize, const std::string& text) {
    const ImVec2 size = ImGui::GetFont()->CalcTextSizeA(fontSize, FLT_MAX, 0, text.c_str());
    ImDrawList& list = *ImGui::GetWindowDrawList();
    list.AddRectFilled({0, y}, {size.x + 8, y + size.y}, IM_COL32(0, 0, 0, 150));
    list.AddText(ImGui::GetFont(), fontSize, {4, y}, IM_COL32_WHITE, text.c_str());
    Gui::NameLastItem(text);
}

std::string GetFPSInfoText(const StatsDataFPS& fps) {
    return fmt::format("Time: {:.1f}, FPS: {:.1f}, FPS Avg: {:.1f}, K.Limit: {} (+{})", fps.time, fps.currentFPS,
                       fps.avgFPS, fps.kLimit, fps.kAdditionalLimit);
}

std::string GetLevelCounterInfo(const StatusDataLevelCounterInfo& level) {
    return fmt::format("Time since level has started: {:.0f}", level.levelTimeCounter);
}

}  // namespace

Routine StatsCollector::Init() {
    lastInterval = clocks.real;
    frames = framesAvg = framesAvgTick = 0;
    StatsData::Current().memoryInfo = {Device::Current().graphicsMemorySize, Device::Current().systemMemorySize};
    isInitialized = true;
    SetEnabled(GameConfig::buildConfig.console);
    co_return;
}

void StatsCollector::OnUpdate() {
    StatsData& data = StatsData::Current();
    ++frames;
    data.levelInfo.levelTimeCounter += static_cast<float>(clocks.engineDelta);
    if (clocks.real <= lastInterval + sampleInterval) return;

    const float fps = frames / static_cast<float>(clocks.real - lastInterval);
    ++framesAvgTick;
    framesAvg += fps;
    data.fps = {1000 / std::max(fps, 0.00001f), fps, framesAvg / framesAvgTick,
                KeepersCountRestrictController::KLimit(), KeepersCountRestrictController::KAdditionalLimit()};
    const MemoryUse memory = MemoryUse::Measure();
    data.memoryUsage = {memory.current, memory.peak, memory.peak - memory.current};
    OnCollect();
    lastInterval = clocks.real;
    frames = 0;
}

// The first two lines have fixed places. Memory and camera stand in small print below the HUD's upper row.
void StatsRenderer::OnGui() {
    if (GameStageController::CurrentLevelType() == GameLevelType::Editor) return;
    // Over the HUD, but the cheat buttons, which share its layer, must not cover dialogs.
    aboveDialogs = !App::AppManager::dialogManager->HasDialog();
    const StatsData& data = StatsData::Current();
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(screen);
    ImGui::Begin("Stats", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoInputs |
                     ImGuiWindowFlags_NoFocusOnAppearing | ImGuiWindowFlags_NoBringToFrontOnFocus);
    ImGui::PushClipRect({0, 0}, screen, false);
    // Four hundredths of the height would not fit across an upright screen.
    const float fontSize = std::floor(std::min(screen.x, screen.y) * 4 / 100);
    if (showFPS) DrawLine(0, fontSize, GetFPSInfoText(data.fps));
    if (isLevelStarted) DrawLine(std::max(40.f, fontSize), fontSize, GetLevelCounterInfo(data.levelInfo));

    float y = screen.y / 5;
    const auto smallLine = [&y](const std::string& text) {
        DrawLine(std::exchange(y, y + ImGui::GetFontSize()), ImGui::GetFontSize(), text);
    };
    const auto [allocated, reserved, unused] = data.memoryUsage;
    if (showMemoryInfo)
        smallLine(
            fmt::format("Memory: GPU - {} MB, RAM - {} MB", data.memoryInfo.gpuMemory, data.memoryInfo.sysMemory));
    if (showMemoryUsage)
        smallLine(fmt::format("Allocated: {} MB, reserved: {} MB, unused reserved: {} MB", allocated >> 20,
                              reserved >> 20, unused >> 20));
    if (const auto [position, zoom] = data.cameraInfo; showFPS)
        smallLine(fmt::format("Camera Position: {:.2f}, {:.2f}, Zoom: {:.2f}", position.x, position.y, zoom));
    ImGui::PopClipRect();
    ImGui::End();
}

void StatsRenderingPrefs::OnCreated() {
    instance = this;
    SceneObject& lines = Object().AddChild("StatsRenderer");
    lines.SetActive(false);
    statsRenderer = &lines.Add<StatsRenderer>();
    const Preferences& store = Preferences::Current();
    statsRenderer->showFPS = store.GetInt(FPS_KEY, 1) == 1;
    statsRenderer->showMemoryInfo = store.GetInt(MEMORY_INFO_KEY, 1) == 1;
    statsRenderer->showMemoryUsage = store.GetInt(MEMORY_USAGE_KEY, 1) == 1;
}

void StatsRenderingPrefs::SetShowFPS(bool value) { Store(statsRenderer->showFPS, FPS_KEY, value); }

void StatsRenderingPrefs::SetShowMemoryInfo(bool value) {
    Store(statsRenderer->showMemoryInfo, MEMORY_INFO_KEY, value);
}

void StatsRenderingPrefs::SetShowMemoryUsage(bool value) {
    Store(statsRenderer->showMemoryUsage, MEMORY_USAGE_KEY, value);
}

void StatsRenderingPrefs::SetGlobalVisible(bool value) {
    statsRenderer->Object().SetActive(value && GameConfig::buildConfig.console);
}

void StatsRenderingPrefs::SetLevelStarted(bool value) {
    statsRenderer->isLevelStarted = value;
    StatsData::Current().levelInfo.levelTimeCounter = 0;
}

}  // namespace Orvalib

namespace App {
namespace {

class PVStatsCollector : public Orvalib::StatsCollector {
    void OnCollect() override {
        if (const CameraController* camera = GameStageController::CurrentCamera())
            Orvalib::StatsData::Current().cameraInfo = {Vector2(camera->Position()), camera->Zoom()};
    }
};

}  // namespace

COMPONENT(PVStatsCollector)
APP_MODULE(StatsManager, stats)

Routine StatsManager::Init() {
    auto& prefs = RequireComponent<Orvalib::StatsRenderingPrefs>();
    const auto endLevel = [&prefs](const auto&) { prefs.SetLevelStarted(false); };
    untilDestroyed += GameLevelController::PlayBeganEvent.Subscribe(
        [&prefs](const GameLevelController& level) { prefs.SetLevelStarted(!level.IsComplete()); });
    untilDestroyed += StatisticsController::AttemptEndEvent.Subscribe(endLevel);
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe(endLevel);
    return BaseAppModule::Init();
}

}  // namespace App
