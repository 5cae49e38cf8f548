#include "bench/Bench.h"
#include "engine/core/Routine.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/TempFolder.h"

// While the letter lies open the world stands still and every scenario of the set waits. The figure is that of all
// waiting routines of the game, so the scenarios cost no more than this.
BENCHMARK(Scenarios) {
    const TempFolder data;
    Driver driver({.data = data.path, .offline = true, .config = R"({"tutorial": true})"}, [](const std::string&) {});
    driver.Run("start; wait 20");
    // No time passes from here on. The clock of the server would count on, and allocates for its request every 5 s.
    driver.program.Step(0);
    const auto askAll = [] {
        CollectDueRoutines();
        ResumeRoutines();
    };
    Limit("a frame of all scenarios of a set, waiting", askAll, 1.72e-6);
    AtMost("allocations in that frame", static_cast<double>(Allocations::During(askAll).count), 0, "");
}
