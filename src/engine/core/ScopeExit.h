#pragma once

#include <utility>

#include "engine/core/Log.h"

// Does something however its scope ends: by a return, a failure, or a routine that is stopped.
template <class Callback>
class [[nodiscard]] ScopeExit {
public:
    explicit ScopeExit(Callback callback) : callback(std::move(callback)) {}
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;
    ~ScopeExit() { Guard(callback); }

private:
    Callback callback;
};
