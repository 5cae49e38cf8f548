#include "framework/modules/BaseAppManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/core/Frame.h"
#include "engine/core/Version.h"
#include "engine/data/Text.h"
#include "framework/GameConfig.h"
#include "framework/assets/ContentTrial.h"
#include "framework/modules/IPlayerAwaiter.h"
#include "framework/modules/LoadingTracker.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {
namespace {

constexpr double reportInterval = 10;
constexpr double progressInterval = 0.5;

std::vector<BaseAppModule*> NotInitialized(std::vector<BaseAppModule*> modules) {
    std::erase_if(modules, [](const BaseAppModule* module) { return !module || module->IsInitialized(); });
    return modules;
}

// The modules that are not initialized, without those that only wait for the player, directly or through a dependency.
std::vector<BaseAppModule*> Overdue(const std::vector<BaseAppModule*>& modules) {
    std::vector<BaseAppModule*> overdue = NotInitialized(modules);
    const auto isOverdue = [&](const BaseAppModule* module) { return std::ranges::count(overdue, module) > 0; };
    const auto isExcused = [&](const BaseAppModule* module) {
        const std::vector<BaseAppModule*> needed = NotInitialized(module->Dependencies());
        if (!needed.empty()) return std::ranges::none_of(needed, isOverdue);
        const auto* awaiter = dynamic_cast<const IPlayerAwaiter*>(module);
        return awaiter && awaiter->AwaitsPlayer();
    };
    while (true) {
        const auto excused = std::ranges::find_if(overdue, isExcused);
        if (excused == overdue.end()) return overdue;
        overdue.erase(excused);
    }
}

std::string Describe(const BaseAppModule& module) {
    return fmt::format("{} ({})", module.Object().name, ShortClassName(typeid(module)));
}

}  // namespace

int BaseAppManager::GetVersionCode(std::string_view version) {
    int code = 0;
    for (const std::string_view part : Split(version, '.')) {
        int number = 0;
        std::from_chars(part.data(), part.data() + part.size(), number);
        code = code * 1000 + number;
    }
    return code;
}

void BaseAppManager::OnCreated() {
    versionCode = GetVersionCode(applicationVersion);
    TimeTools::startTime = TimeTools::Now();
    PreparingOfInitialization();
    modules = Object().GetInTree<BaseAppModule>();
    loadingTracker = Object().FirstInTree<LoadingTracker>();
    Frame::Current().targetFrameRate = 60;
    // When the game ends, the stage is taken apart first. A module that waits for something in it must not go on then.
    untilDestroyed += Frame::Current().QuitEvent.Subscribe([] {
        for (BaseAppModule* module : modules) module->StopRoutines();
    });
    for (BaseAppModule* module : modules) Guard([module] { module->Prepare(); });
    StartRoutine(Initialize());
}

void BaseAppManager::OnDestroyed() { modules.clear(); }

Routine BaseAppManager::Initialize() {
    initInProgressModulesCount = 0;
    for (BaseAppModule* module : modules) StartRoutine(ModuleInitRoutine(module));
    const RoutineRef report = StartRoutine(ReportWaiting());
    co_await Until([this] { return IsLoadingComplete(); });
    StopRoutine(report);
}

bool BaseAppManager::IsLoadingComplete() const {
    return loadingTracker ? loadingTracker->LoadingComplete()
                          : std::ranges::all_of(modules, &BaseAppModule::IsInitialized);
}

// A module with dependencies begins in the frame after the one in which it found them all ready.
Routine BaseAppManager::ModuleInitRoutine(BaseAppModule* module) {
    std::vector<BaseAppModule*> pending = module->Dependencies();
    if (std::ranges::count(pending, nullptr) > 0)
        co_return LogError("{} depends on a module that does not exist", Describe(*module));
    while (!pending.empty()) {
        pending = NotInitialized(std::move(pending));
        co_await NextFrame();
    }
    while (forcePause) co_await NextFrame();

    ++initInProgressModulesCount;
    if (loadingTracker) loadingTracker->OnModuleInitStart(*module);
    const auto* provider = dynamic_cast<const IProgressProvider*>(module);
    const RoutineRef watcher =
        provider && loadingTracker ? StartRoutine(ModuleWatchProgressRoutine(module, provider)) : RoutineRef();
    try {
        co_await module->Init();
    } catch (...) {
        LogException(module);
    }
    StopRoutine(watcher);
    if (!module->IsInitialized()) {
        LogError("module init error: {}", Describe(*module));
        co_return ContentTrial::Current().Refuse(Describe(*module) + " does not start");
    }
    if (--initInProgressModulesCount == 0) OnNoModulesInitInProgress();
    if (loadingTracker) loadingTracker->OnModuleInitComplete(*module);
    if (GameConfig::buildConfig.console) LogInfo("module initialized: {}", Describe(*module));
}

Routine BaseAppManager::ModuleWatchProgressRoutine(BaseAppModule* module, const IProgressProvider* progressProvider) {
    while (true) {
        co_await Seconds(progressInterval);
        loadingTracker->OnModuleInitProgress(*module, progressProvider->Progress());
    }
}

// The loading screen has no time limit, so a module that hangs must at least be named.
Routine BaseAppManager::ReportWaiting() {
    while (true) {
        co_await RealSeconds(reportInterval);
        for (const BaseAppModule* module : Overdue(modules)) {
            std::vector<std::string> awaited;
            for (const BaseAppModule* other : NotInitialized(module->Dependencies()))
                awaited.push_back(other->Object().name);
            if (awaited.empty())
                awaited.push_back(forcePause ? "the end of the pause or of its own Init" : "the end of its own Init");
            LogWarning("{} is not initialized, waits for {}", module->Object().name, fmt::join(awaited, ", "));
        }
    }
}

}  // namespace Orvalib
