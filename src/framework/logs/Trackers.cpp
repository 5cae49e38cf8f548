#include "framework/logs/Trackers.h"

#include <dlfcn.h>
#include <execinfo.h>

#include <span>

#include "engine/core/ComponentClass.h"
#include "engine/device/CrashReport.h"
#include "engine/device/Device.h"

namespace Orvalib {

COMPONENT(BugTracker)
COMPONENT(FpsTracker)

namespace {

std::string StackTrace() {
    void* calls[32];
    std::string trace;
    for (void* call : std::span(calls, backtrace(calls, std::size(calls)))) {
        Dl_info place;
        if (!dladdr(call, &place)) continue;
        trace += fmt::format("{} {:#x}\n", std::filesystem::path(place.dli_fname).filename().string(),
                             static_cast<char*>(call) - static_cast<char*>(place.dli_fbase));
    }
    return trace;
}

}  // namespace

void BugTracker::Prepare() {
    untilDestroyed += LogEvent().Subscribe([this](LogType type, std::string_view text) { OnMessage(type, text); });
    BaseLogHandler::Prepare();
}

// By now it is known whose game has crashed.
Routine BugTracker::Init() {
    if (const std::string crash = TakeCrashReport(); !crash.empty()) LogError("The last run crashed:\n{}", crash);
    return BaseLogHandler::Init();
}

void BugTracker::OnMessage(LogType type, std::string_view text) {
    if (type == LogType::Error || type == LogType::Exception)
        return Log(ErrorInfo{std::string(text), StackTrace(), type == LogType::Error ? "error" : "critical", logs});
    const char* name = type == LogType::Log ? "Log" : type == LogType::Warning ? "Warning" : "Assert";
    logs.push_back(fmt::format("[{}] {:.1000}", name, text));  // a longer line could cost the reports that hold it
    if (std::ssize(logs) > logsLimit) logs.erase(logs.begin());
}

Routine FpsTracker::Init() {
    StartRoutine(Sample());
    return BaseLogHandler::Init();
}

Routine FpsTracker::Sample() {
    while (true) {
        const Clocks before = clocks;
        co_await Seconds(interval);
        const double fps = static_cast<double>(clocks.frameCount - before.frameCount) / (clocks.real - before.real);
        const MemoryUse memory = MemoryUse::Measure();
        Log(State{static_cast<float>(fps), static_cast<float>(memory.current), static_cast<float>(memory.peak)});
    }
}

}  // namespace Orvalib
