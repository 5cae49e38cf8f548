#pragma once

#include "framework/logs/BaseLogHandler.h"

namespace Orvalib {

// Lets a bar follow a progress that leaps: it hurries when it is behind, creeps on when it is ahead, and is full only
// when the progress is.
class LoadingProgressSmoother {
public:
    LoadingProgressSmoother(float minVelocity, float maxVelocity, float startProgressMargin)
        : minVelocity(minVelocity), maxVelocity(maxVelocity), startProgressMargin(startProgressMargin) {}

    void SetActualProgress(float value) { actualProgress = value; }
    void Update(float dt);
    float CalculateVelocity() const;

    float VisibleProgress() const { return startProgressMargin + (1 - startProgressMargin) * interpolatedProgress; }
    bool IsComplete() const;

    float interpolatedProgress = 0;

private:
    float actualProgress = 0;
    float minVelocity, maxVelocity, startProgressMargin;
};

// Knows how far the start of the game has come and when it is over, and reports how long each module took.
class LoadingTracker : public BaseLogHandler {
public:
    struct State {
        std::string loadingId;
        float progress = 0;
        OrderedMap<std::string, float> modules;
        OrderedMap<std::string, std::int64_t> durations;  // milliseconds

        FIELDS(State, loadingId, progress, modules, durations)
    };

    LoadingTracker() : BaseLogHandler(RequestKind::loading, "loading") {}

    float LoadingVisibleProgress() const { return progressSmoother.VisibleProgress(); }
    bool LoadingComplete() const { return loadingComplete; }

    // BaseAppManager calls these as its modules start.
    void OnModuleInitStart(const BaseAppModule& module);
    void OnModuleInitProgress(const BaseAppModule& module, float progress);
    void OnModuleInitComplete(const BaseAppModule& module);

    float GetModuleProgress(const BaseAppModule& module) const;
    float GetSummaryWeightedProgress() const;

    float trackingInterval = 0.5f;

    FIELDS(LoadingTracker, Inherited<BaseLogHandler>(*this), trackingInterval)

    void Prepare() override;
    void OnFixedUpdate() override;

private:
    static constexpr float SMOOTHER_MIN_VELOCITY = 0.03f;
    static constexpr float SMOOTHER_MAX_VELOCITY = 0.6f;
    static constexpr float SMOOTHER_START_PROGRESS = 0.15f;

    Routine Track();
    void Measure();
    void LogDurations() const;

    State state;
    OrderedMap<std::string, UnixMoment> startTimestamps;
    std::vector<BaseAppModule*> loadingModules;
    float summaryLoadingWeight = 0;
    LoadingProgressSmoother progressSmoother{SMOOTHER_MIN_VELOCITY, SMOOTHER_MAX_VELOCITY, SMOOTHER_START_PROGRESS};
    bool loadingComplete = false;
};

}  // namespace Orvalib
