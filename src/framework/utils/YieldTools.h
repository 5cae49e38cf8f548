#pragma once

#include <functional>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/core/Task.h"

// Building blocks for routines.
namespace Orvalib::YieldTools {

// Starts each on the holder, and goes on in the first frame after its own in which none of them runs any more.
Routine Parallel(RoutineHolder* holder, std::vector<Routine> routines);

Routine WrapWithCallback(Routine routine, std::function<void()> callback);

// However the task ends; its failure is not thrown here.
template <class T>
Routine WaitForComplete(Task<T> task) {
    while (!task.IsDone()) co_await NextFrame();
}

Routine Infinite();

}  // namespace Orvalib::YieldTools
