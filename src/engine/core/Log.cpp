#include "engine/core/Log.h"

#include <unistd.h>

#include <cstdio>
#include <exception>
#include <mutex>
#include <string>
#include <vector>

#include "engine/core/Event.h"

namespace {

void PrintProblems(LogType type, std::string_view text) {
    if (type != LogType::Log) PrintAll(type, text);
}

bool IsMainThread() {
    static thread_local const bool isMain = gettid() == getpid();
    return isMain;
}

LogSink sink = PrintProblems;
bool raising = false;

std::mutex workersMutex;
std::vector<std::pair<LogType, std::string>> fromWorkers;

}  // namespace

void Log(LogType type, std::string_view text) {
    if (!IsMainThread()) {
        const std::lock_guard lock(workersMutex);
        fromWorkers.emplace_back(type, text);
        return;
    }
    sink(type, text);
    if (std::exchange(raising, true)) return;
    LogEvent().Raise(type, text);
    raising = false;
}

void LogException(const ErrorSource* source) noexcept {
    const std::string path = source ? source->SourcePath() : "";
    const std::string place = path.empty() ? "" : " (in " + path + ")";
    try {
        throw;
    } catch (const std::exception& exception) {
        Log(LogType::Exception, exception.what() + place);
    } catch (...) {
        Log(LogType::Exception, "unknown exception" + place);
    }
}

Event<LogType, std::string_view>& LogEvent() {
    static Event<LogType, std::string_view> event;
    return event;
}

void PrintAll(LogType type, std::string_view text) {
    static constexpr const char* names[] = {"log", "warning", "error", "assert", "exception"};
    std::fprintf(stderr, "%s: %.*s\n", names[static_cast<int>(type)], static_cast<int>(text.size()), text.data());
}

LogSink SetLogSink(LogSink next) { return std::exchange(sink, next); }

void DeliverLogOfWorkers() {
    std::unique_lock lock(workersMutex);
    const auto messages = std::exchange(fromWorkers, {});
    lock.unlock();
    for (const auto& [type, text] : messages) Log(type, text);
}
