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

struct FrameCost {
    double average = 0, worst = 0;  // seconds
};

// A minute of the restored garden, after those beyond the working limit have gone home. Nobody draws it.
FrameCost MeasureGarden(int keepers) {
    const TempFolder data;
    Driver driver({.data = data.path, .offline = true, .seed = 1}, [](const std::string&) {});
    driver.Run("start; design restored");
    GameManager& world = *GameManager::current;
    world.mistController->ForEach([](MistGenerator& mist) { mist.isWarned = true; });
    const EntityTypeList more(keepers - world.staminaController->NumItems(), "Keeper_2_2");
    EntityCreator{.position = Vector3()}.Spawn(more);
    driver.Run("wait 60");

    constexpr int frames = 3600;
    FrameCost cost;
    int harvests = 0;
    const Subscription counting = world.harvestController->HarvestSuccessEvent.Subscribe([&](auto&...) { ++harvests; });
    for (int i = 0; i < frames; ++i) {
        const double seconds = MeasureFrame(driver.program, 1.0 / 60);
        cost.average += seconds / frames;
        cost.worst = std::max(cost.worst, seconds);
    }
    if (harvests == 0) throw std::runtime_error("No keeper has worked");
    return cost;
}

// Every run is the same, so what one costs more than another is the machine's doing.
FrameCost BestOfThree(int keepers) {
    FrameCost best = MeasureGarden(keepers);
    for (int run = 1; run < 3; ++run) {
        const FrameCost cost = MeasureGarden(keepers);
        best = {std::min(best.average, cost.average), std::min(best.worst, cost.worst)};
    }
    return best;
}

}  // namespace

BENCHMARK(KeepersInTheGarden) {
    const LogSink sink = SetLogSink([](LogType, std::string_view) {});
    const FrameCost cost = BestOfThree(200), twice = BestOfThree(400);
    SetLogSink(sink);
    Limit("a frame of the restored garden with 200 keepers", cost.average, 200e-6);
    Limit("the worst of these frames", cost.worst, 4.1e-3);
    AtMost("twice the keepers", twice.average / cost.average, 2.5, "times");
}

BENCHMARK(KeepersChooseAJob) {
    Frame frame;
    RealModules modules;
    Board board;
    board.Start(LargeGarden().initialState);
    HarvestController& harvests = *board.Manager().harvestController;
    GameEntity& keeper = *harvests.FindWorker();
    const EntityFilter nothing;
    for (const EntityFilter* filter : {static_cast<const EntityFilter*>(nullptr), &nothing})
        Limit(
            filter ? "looking for a job among 4,000 entities in vain" : "choosing a job among 4,000 entities",
            [&] { Keep(harvests.TryStartTask(keeper, JobTrigger::freeBehaviour, filter)); }, filter ? 48e-6 : 2.78e-6,
            [&] { harvests.AbortTask(keeper, ""); });
}
