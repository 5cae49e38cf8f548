#pragma once

#include "engine/core/Frame.h"
#include "engine/imgui/ToolWindow.h"
#include "framework/modules/BaseAppModule.h"

// The lines of performance figures in the upper left corner of the screen.
namespace Orvalib {

struct StatsDataFPS {
    float time = 0;  // milliseconds of a frame
    float currentFPS = 0, avgFPS = 0;
    int kLimit = 0, kAdditionalLimit = 0;  // of working keepers
};

struct StatsDataMemoryInfo {
    int gpuMemory = 0, sysMemory = 0;  // megabytes
};

struct StatsDataMemoryUsage {
    std::int64_t allocatedMemory = 0, reservedMemory = 0, unusedReservedMemory = 0;  // bytes; reserved is the peak
};

struct StatsDataCameraInfo {
    Vector2 position{};
    float zoom = 0;
};

struct StatusDataLevelCounterInfo {
    float levelTimeCounter = 0;  // seconds
};

struct StatsData {
    static StatsData& Current() { return Frame::Current().Room<StatsData>(); }

    StatsDataFPS fps;
    StatsDataMemoryInfo memoryInfo;
    StatsDataMemoryUsage memoryUsage;
    StatsDataCameraInfo cameraInfo;
    StatusDataLevelCounterInfo levelInfo;
};

// Fills StatsData four times a second. Without `console` it switches itself off.
class StatsCollector : public BaseAppModule {
public:
    Routine Init() override;
    void OnUpdate() override;

protected:
    virtual void OnCollect() {}

private:
    RealMoment lastInterval;
    float frames = 0;                        // since the last sample
    float framesAvgTick = 0, framesAvg = 0;  // the number and the sum of all samples
};

class StatsRenderer : public ToolWindow {
public:
    void OnGui() override;

    bool showFPS = true, showMemoryInfo = true, showMemoryUsage = true;
    bool isLevelStarted = false;
};

// The switches of the renderer. The first three are kept in the preferences store.
class StatsRenderingPrefs : public Component {
public:
    static inline StatsRenderingPrefs* instance = nullptr;

    bool ShowFPS() const { return statsRenderer->showFPS; }
    bool ShowMemoryInfo() const { return statsRenderer->showMemoryInfo; }
    bool ShowMemoryUsage() const { return statsRenderer->showMemoryUsage; }
    void SetShowFPS(bool value);
    void SetShowMemoryInfo(bool value);
    void SetShowMemoryUsage(bool value);

    // Has no effect in a build without `console`.
    void SetGlobalVisible(bool value);
    // Starts or stops the level's timer, and resets its seconds to 0.
    void SetLevelStarted(bool value);

    void OnCreated() override;
    void OnDestroyed() override { instance = nullptr; }

private:
    Ref<StatsRenderer> statsRenderer;
};

}  // namespace Orvalib

namespace App {

// Creates the overlay's switches, and ends the level's count of seconds with the level.
class StatsManager : public Orvalib::BaseAppModule {
public:
    Routine Init() override;
};

}  // namespace App
