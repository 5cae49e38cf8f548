// The whole game on the garden of day 60, with its HUD, keepers, events and offers, and played by the test player.

#include <mimalloc.h>

#include <cstdlib>
#include <numeric>
#include <span>

#include "app/AppManager.h"
#include "bench/LateGarden.h"
#include "bench/MeasureFrame.h"
#include "engine/audio/Audio.h"
#include "engine/device/Device.h"
#include "engine/device/Process.h"
#include "engine/render/Window.h"
#include "engine/render/gl/Gpu.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/RunningWorld.h"
#include "ui/dialogs/DialogManager.h"

namespace {

constexpr double minute = 60, megabyte = 1 << 20;

// The seconds that each frame has cost.
std::vector<double> MeasureTenMinutes() {
    constexpr double frameTime = App::Program::virtualFrameTime;
    LateGardenVisit visit;
    std::vector<double> costs;
    visit.player.step = [&](double seconds) {
        for (double left = seconds; left > frameTime / 2; left -= frameTime)
            costs.push_back(MeasureFrame(visit.game.driver.program, frameTime));
    };
    int merges = 0;
    const Subscription counting = World().mergeController->MergeArrivedEvent.Subscribe([&](auto&) { ++merges; });
    visit.Play(10 * minute);
    if (merges < 10) throw std::runtime_error(fmt::format("The player has merged only {} times", merges));
    return costs;
}

// At the start of the game, when none of its templates has been read: the frame that builds it, and the next.
double MeasureFirstEntry() {
    LateGardenGame game;
    double building = 0;
    while (!Game::GameStageController::IsWorldActive()) {
        if (clocks.real.value > minute) throw std::runtime_error("The loading screen does not end");
        building = MeasureFrame(game.driver.program, 0.1);
    }
    return building + MeasureFrame(game.driver.program, 0.1);
}

// What the main thread has allocated and not freed. The size of the process would hide a small leak in its slack.
double MegabytesAllocated() {
#if __has_feature(address_sanitizer)
    throw std::logic_error("Only the optimised build has the allocator that tells this");
#else
    mi_collect(true);
    std::size_t bytes = 0;
    const auto add = [](const mi_heap_t*, const mi_heap_area_t* area, void*, std::size_t, void* sum) {
        *static_cast<std::size_t*>(sum) += area->used * area->block_size;
        return true;
    };
    mi_heap_visit_blocks(mi_heap_get_default(), false, add, &bytes);
    return static_cast<double>(bytes) / megabyte;
#endif
}

// Into one level after the other and back into the garden.
void ChangeStages(Driver& driver, int changes) {
    for (int trip = 0; trip < changes / 2; ++trip)
        driver.Run(fmt::format("level {}; wait 1; leave; wait 1", trip % 24 + 1));
}

// With a window and sound. Without a graphics card the textures and the driver that draws count too.
double MeasureLargestSize() {
    setenv("SDL_VIDEODRIVER", "offscreen", true);
    setenv("SDL_AUDIODRIVER", "dummy", true);
    LateGardenVisit visit;
    Driver& driver = visit.game.driver;
    Window::Current().Open("Isle of Dew", "ui-icon-heal");
    Audio::Current().OpenDevice();
    App::AppManager::dialogManager->takesPictures = true;

    std::int64_t most = 0;
    const Subscription watching = driver.program.frame.DrawEvent.Subscribe([&] {
        glFinish();  // as the swap of a visible window does, or frames would pile up in the driver
        most = std::max(most, MemoryUse::Measure().current);
    });
    visit.Play(minute);
    for (const char* sight : {"dialog MarketDialog", "dialog MainWikiDialog", "dialog DragonBookDialog",
                              "dialog LevelMapDialog", "garden; overview", "level 24", "island"}) {
        driver.Run(sight);
        visit.player.Wait(1);
    }
    return static_cast<double>(most) / megabyte;
}

}  // namespace

// Every run plays the same, so a stall of the game comes in each at about the same time, and one of the machine does
// not. Of every ten seconds, the run with the best worst frame counts.
BENCHMARK(LateGardenFrames) {
    constexpr std::size_t framesPerStretch = 600, stretches = 60;
    constexpr double mostWorst = 4.4e-3, surelyGood = mostWorst / 2;  // also where the budget is shorter
    double average = 1e9;
    std::vector<double> worst(stretches, 1e9);
    for (int run = 0; run < 6 && (run < 3 || std::ranges::max(worst) > surelyGood); ++run) {
        const std::vector<double> costs = MeasureTenMinutes();
        average = std::min(average, std::reduce(costs.begin(), costs.end()) / static_cast<double>(costs.size()));
        for (std::size_t i = 0; i < stretches; ++i)
            worst[i] =
                std::min(worst[i], std::ranges::max(std::span(costs).subspan(i * framesPerStretch, framesPerStretch)));
    }
    Limit("a frame in ten minutes of play on day 60", average, 150e-6);
    Limit("the worst of these frames", std::ranges::max(worst), mostWorst);
}

BENCHMARK(LateGardenEntering) {
    double best = MeasureFirstEntry();
    for (int run = 1; run < 5; ++run) best = std::min(best, MeasureFirstEntry());
    Limit("entering the garden of day 60 at the start", best, 96e-3);

    LateGardenVisit visit;
    Driver& driver = visit.game.driver;
    Limit("entering it from a level", [&] { driver.Run("leave"); }, 26e-3, [&] { driver.Run("level 1"); });
}

// Playing changes what stands in the garden, so both measurements are taken in the same level.
BENCHMARK(LateGardenMemory) {
    LateGardenVisit visit;
    Driver& driver = visit.game.driver;
    const auto playAndMeasure = [&](double seconds) {
        visit.Play(seconds);
        ChangeStages(driver, 50);
        driver.Run("level 1; wait 1");
        const double megabytes = MegabytesAllocated();
        driver.Run("leave");
        return megabytes;
    };
    const double before = playAndMeasure(60 * minute);  // the game keeps the templates that it has read
    AtMost("memory left by an hour of play and 50 changes of stage", playAndMeasure(60 * minute) - before, 1, "MB");
}

// In a process of its own, which holds nothing of earlier benchmarks.
BENCHMARK(LateGardenSize) {
    if (std::getenv("ONLY_THE_SIZE")) return fmt::print("{}", MeasureLargestSize());
    const LateGardenFolder garden;
    const Process alone{
        .arguments = {BuildFolder() / "benchmarks", "LateGardenSize"},
        .environment = {"ONLY_THE_SIZE=1", fmt::format("{}={}", garden.variable, garden.path.string())}};
    // The allocator takes some ten megabytes more when the threads happen to need their buffers at the same moment.
    constexpr double most = 330;
    double size = std::numeric_limits<double>::max();
    for (int run = 0; run < 3 && size > most; ++run) {
        const Process::Result result = alone.Run();
        if (result.exitCode != 0) throw std::runtime_error("The game with a window has failed");
        size = std::min(size, std::stod(result.output));
    }
    AtMost("the game's size: garden, dialogs, a level and the island", size, most, "MB");
}
