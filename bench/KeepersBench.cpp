/*
 * Measures the garden with many keepers, as whole frames and as the single choice of a job. For
 * the frames, the same seeded minute is played five times and the best time of each frame is kept;
 * the average, the worst frame and the growth with twice the keepers come from these. The choice
 * of a job runs on a plain board without the program around it.
 */
#include <numeric>

#include "bench/MeasureFrame.h"
#include "game/core/EntityCreator.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/MistController.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/LargeGarden.h"
#include "tests/fixtures/RealModules.h"
#include "tests/fixtures/TempFolder.h"

using namespace Game;

namespace {

// The seconds of each frame in a minute of the restored garden, after the keepers beyond the working limit have gone
// home. Nobody draws it.
std::vector<double> MeasureGarden(int keepers) {
    const TempFolder data;
    Driver driver({.data = data.path, .offline = true, .seed = 1}, [](const std::string&) {});
    driver.Run("start; design restored");
    GameManager& world = *GameManager::current;
    world.mistController->ForEach([](MistGenerator& mist) { mist.isWarned = true; });
    // Tops up what the design brings with it: if 12 keepers were there, 188 would be added to make
    // 200.
    const EntityTypeList more(keepers - world.staminaController->NumItems(), "Keeper_2_2");
    EntityCreator{.position = Vector3()}.Spawn(more);
    driver.Run("wait 60");

    // 3,600 frames of a sixtieth of a second make one minute.
    std::vector<double> costs(3600);
    int harvests = 0;
    const Subscription counting = world.harvestController->HarvestSuccessEvent.Subscribe([&](auto&...) { ++harvests; });
    for (double& cost : costs) cost = MeasureFrame(driver.program, 1.0 / 60);
    // Idle keepers would make the frames cheap and the figures meaningless, so a minute without a
    // harvest fails.
    if (harvests == 0) throw std::runtime_error("No keeper has worked");
    return costs;
}

// Every run is the same, so what a frame costs more in one of them is the machine's doing.
std::vector<double> BestOfFiveRuns(int keepers) {
    // The minimum is taken frame by frame: if frame 7 takes 3 ms in one run and 2 ms in another, 2
    // ms stays. This works only because the fixed seed gives frame 7 the same work in each run.
    std::vector<double> best = MeasureGarden(keepers);
    for (int run = 1; run < 5; ++run)
        std::ranges::transform(best, MeasureGarden(keepers), best.begin(),
                               [](double a, double b) { return std::min(a, b); });
    return best;
}

double Average(const std::vector<double>& costs) {
    return std::reduce(costs.begin(), costs.end()) / static_cast<double>(costs.size());
}

}  // namespace

BENCHMARK(KeepersInTheGarden) {
    const LogSink sink = SetLogSink([](LogType, std::string_view) {});
    const std::vector<double> costs = BestOfFiveRuns(200), twice = BestOfFiveRuns(400);
    SetLogSink(sink);
    Limit("a frame of the restored garden with 200 keepers", Average(costs), 180e-6);
    Limit("the worst of these frames", std::ranges::max(costs), 2.5e-3);
    // At 100 µs for 200 keepers, 400 may take 250 µs. Work that grew with the square of their
    // number would come near 400 µs.
    AtMost("twice the keepers", Average(twice) / Average(costs), 2.5, "times");
}

BENCHMARK(KeepersChooseAJob) {
    Frame frame;
    RealModules modules;
    Board board;
    board.Start(LargeGarden().initialState);
    HarvestController& harvests = *board.Manager().harvestController;
    GameEntity& keeper = *harvests.FindWorker();
    const EntityFilter nothing;
    // Without a filter the keeper finds a job; the empty filter lets it find none, so the whole
    // search is paid for. The task is aborted before each round, or the keeper would already have
    // one.
    for (const EntityFilter* filter : {static_cast<const EntityFilter*>(nullptr), &nothing})
        Limit(
            filter ? "looking for a job among 4,000 entities in vain" : "choosing a job among 4,000 entities",
            [&] { Keep(harvests.TryStartTask(keeper, JobTrigger::freeBehaviour, filter)); }, filter ? 48e-6 : 2.78e-6,
            [&] { harvests.AbortTask(keeper, ""); });
}
