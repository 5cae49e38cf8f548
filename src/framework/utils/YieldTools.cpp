#include "framework/utils/YieldTools.h"

#include <algorithm>

namespace Orvalib::YieldTools {

Routine Parallel(RoutineHolder* holder, std::vector<Routine> routines) {
    std::vector<RoutineRef> running;
    for (Routine& routine : routines) running.push_back(holder->StartRoutine(std::move(routine)));
    co_await Until([&] { return std::ranges::none_of(running, &RoutineRef::Get); });
}

Routine WrapWithCallback(Routine routine, std::function<void()> callback) {
    co_await routine;
    if (callback) callback();
}

Routine Infinite() {
    Completion never;
    co_await never;
}

}  // namespace Orvalib::YieldTools
