#pragma once

#include "app/Program.h"
#include "bench/Bench.h"
#include "engine/core/Task.h"
#include "engine/device/Http.h"

// The seconds that a frame costs the player. On the virtual clock it also waits for the workers and the backend, which
// a real one never does, so they are waited for beforehand.
inline double MeasureFrame(App::Program& program, double time) {
    CollectFinishedTasks(true);
    Http::AwaitAnswers();
    const Stopwatch watch;
    program.Step(time);
    return watch.Seconds();
}
