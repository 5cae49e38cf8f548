#include "framework/modules/LoadingTracker.h"

#include <algorithm>
#include <map>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "framework/modules/BaseAppManager.h"

namespace Orvalib {

COMPONENT(LoadingTracker)

static bool IsFull(float progress) { return std::abs(progress - 1) < 1e-6f * std::max(progress, 1.f); }

void LoadingProgressSmoother::Update(float dt) {
    interpolatedProgress = std::clamp(interpolatedProgress + CalculateVelocity() * dt, 0.f, 1.f);
}

float LoadingProgressSmoother::CalculateVelocity() const {
    if (IsComplete()) return 0;
    if (IsFull(actualProgress)) return maxVelocity;
    const float lag = actualProgress - interpolatedProgress;
    const float velocity = std::clamp(minVelocity + lag * 2 * (maxVelocity - minVelocity), minVelocity, maxVelocity);
    const float left = (1 - interpolatedProgress) / (1 - actualProgress);
    return lag < 0 ? velocity * left * left : velocity;
}

bool LoadingProgressSmoother::IsComplete() const { return IsFull(interpolatedProgress); }

void LoadingTracker::Prepare() {
    BaseLogHandler::Prepare();
    state.loadingId = Random(Random::SeedFor("loading")).Guid();
    loadingModules = BaseAppManager::modules;
    for (const BaseAppModule* module : loadingModules) {
        summaryLoadingWeight += module->LoadingProgressWeight();
        OnModuleInitProgress(*module, 0);
    }
    StartRoutine(Track());
}

void LoadingTracker::OnFixedUpdate() {
    if (!loadingComplete) progressSmoother.Update(Clocks::fixedStep);
}

void LoadingTracker::OnModuleInitStart(const BaseAppModule& module) {
    startTimestamps[module.AnalyticsName()] = TimeTools::Now();
}

void LoadingTracker::OnModuleInitProgress(const BaseAppModule& module, float progress) {
    state.modules[module.AnalyticsName()] = progress;
}

void LoadingTracker::OnModuleInitComplete(const BaseAppModule& module) {
    OnModuleInitProgress(module, 1);
    std::erase(loadingModules, &module);
    state.durations[module.AnalyticsName()] = TimeTools::Now() - startTimestamps[module.AnalyticsName()];
}

float LoadingTracker::GetModuleProgress(const BaseAppModule& module) const {
    const float* progress = state.modules.Find(module.AnalyticsName());
    return progress ? *progress : 0;
}

float LoadingTracker::GetSummaryWeightedProgress() const {
    float sum = 0;
    for (const BaseAppModule* module : BaseAppManager::modules)
        sum += GetModuleProgress(*module) * module->LoadingProgressWeight();
    return sum;
}

Routine LoadingTracker::Track() {
    co_await NextFrame();
    if (loadingModules.empty()) Measure();  // no tick will follow, and the bar must learn that it may fill
    Log(state);
    while (!loadingModules.empty()) {
        co_await Seconds(trackingInterval);
        Measure();
        Log(state);
    }
    co_await Until([this] { return progressSmoother.IsComplete(); });
    logging = false;
    loadingComplete = true;
    LogDurations();
}

void LoadingTracker::Measure() {
    state.progress = GetSummaryWeightedProgress() / summaryLoadingWeight;
    progressSmoother.SetActualProgress(state.progress);
}

void LoadingTracker::LogDurations() const {
    std::multimap<std::int64_t, std::string_view, std::greater<>> durations;
    for (const auto [name, duration] : state.durations) durations.emplace(duration, name);
    std::string report = "[*] Init duration:";
    for (const auto& [duration, name] : durations) report += fmt::format("\n    {} - {}", duration, name);
    LogInfo("{}", report);
}

}  // namespace Orvalib
