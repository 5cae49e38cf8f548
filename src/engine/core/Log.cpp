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

// What strangers have sent may be in the text, and must not command the terminal.
void PrintAll(LogType type, std::string_view text) {
    static constexpr const char* names[] = {"log", "warning", "error", "assert", "exception"};
    std::string plain(text);
    for (std::size_t i = 0; i < plain.size(); ++i) {
        const unsigned char letter = plain[i];
        if (letter < ' ' ? letter != '\n' && letter != '\t' : letter == 0x7F) plain[i] = '?';
        // U+0080 to U+009F are control characters, too.
        if (letter == 0xC2 && i + 1 < plain.size() && (plain[i + 1] & 0xE0) == 0x80) plain.replace(i, 2, "?");
    }
    std::fprintf(stderr, "%s: %s\n", names[static_cast<int>(type)], plain.c_str());
}

LogSink SetLogSink(LogSink next) { return std::exchange(sink, next); }

void DeliverLogOfWorkers() {
    std::unique_lock lock(workersMutex);
    const auto messages = std::exchange(fromWorkers, {});
    lock.unlock();
    for (const auto& [type, text] : messages) Log(type, text);
}
