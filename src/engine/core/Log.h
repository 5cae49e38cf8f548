#pragma once

#include <fmt/core.h>

#include <string>
#include <string_view>
#include <utility>

template <class... Args>
class Event;

// What the game tells its developers. Any thread may log; messages of workers arrive with the next frame.
enum class LogType { Log, Warning, Error, Assert, Exception };

// Whose code was running when an exception was caught. The log names it behind the exception's own text.
class ErrorSource {
public:
    virtual std::string SourcePath() const { return {}; }

protected:
    ~ErrorSource() = default;
};

void Log(LogType type, std::string_view text);
void LogException(const ErrorSource* source = nullptr) noexcept;  // the one being handled

template <class... Args>
void LogInfo(fmt::format_string<Args...> format, Args&&... args) {
    Log(LogType::Log, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void LogWarning(fmt::format_string<Args...> format, Args&&... args) {
    Log(LogType::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void LogError(fmt::format_string<Args...> format, Args&&... args) {
    Log(LogType::Error, fmt::format(format, std::forward<Args>(args)...));
}

// Raised on the main thread for every message. What its handlers log is printed, but not raised again.
Event<LogType, std::string_view>& LogEvent();

// Gets every message. By default warnings and worse go to the standard error stream; PrintAll sends all there.
using LogSink = void (*)(LogType type, std::string_view text);
LogSink SetLogSink(LogSink sink);  // gives back the one before
void PrintAll(LogType type, std::string_view text);

void DeliverLogOfWorkers();  // the frame calls this

// Every hook, handler and step runs under this guard: a failure ends that callback only, and the game goes on.
template <class Callback>
void Guard(Callback&& callback, const ErrorSource* source = nullptr) noexcept {
    try {
        callback();
    } catch (...) {
        LogException(source);
    }
}
