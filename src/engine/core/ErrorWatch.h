#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"

// Notices the errors and guarded exceptions that are logged while it lives. It is for work that goes on after a
// failure, when the caller still has to know whether all went well.
class ErrorWatch {
public:
    ErrorWatch() = default;
    ErrorWatch(const ErrorWatch&) = delete;

    std::optional<std::string> first;

private:
    const Subscription listening = LogEvent().Subscribe([this](LogType type, std::string_view text) {
        if (type >= LogType::Error && !first) first = text;
    });
};
