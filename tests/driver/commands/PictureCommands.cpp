#include <ctime>
#include <filesystem>

#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/Screenshot.h"
#include "engine/render/gl/Gpu.h"
#include "tests/driver/Driver.h"

namespace {

// It goes on when the game starts anew.
struct Album {
    std::filesystem::path folder;
    int count = 0;
} album;

void SetScreen(Driver& driver, const Arguments& arguments) {
    const Rect hidden{{arguments.Get(2, 0.f), arguments.Get(3, 0.f)}, {arguments.Get(4, 0.f), arguments.Get(5, 0.f)}};
    Screen::Current().Resize({arguments.Get<int>(0), arguments.Get<int>(1)}, hidden);
    driver.program.Advance(App::Program::virtualFrameTime);
}

// Processor time of all threads, which a busy machine changes little.
double Milliseconds(const std::function<void()>& work) {
    double best = 1e9;
    for (int round = 0; round < 20; ++round) {
        const std::clock_t start = std::clock();
        work();
        best = std::min(best, 1e3 * (std::clock() - start) / CLOCKS_PER_SEC);
    }
    return best;
}

void TellCost(Driver& driver, const Arguments&) {
    Gpu& gpu = Gpu::Current();
    const RenderTarget target(Screen::Current().Size());
    DrawList list;
    const double building = Milliseconds([&] { DrawOrder::Current().RecordScreen(list, target.size); });
    const double drawing = Milliseconds([&] {
        gpu.DrawTo(target, list);
        glFinish();
    });
    driver.Print("{} quads in {} runs, {} keepers; {:.2f} ms to build, {:.1f} ms to draw", list.QuadCount(),
                 list.runs.size(), list.keepers.size(), building, drawing);
}

void OpenAlbum(Driver&, const Arguments& arguments) {
    std::filesystem::create_directories(arguments.Get(0));
    album = {arguments.Get(0)};
}

void Still(Driver& driver, const Arguments& arguments) {
    if (album.folder.empty()) return;
    driver.Run(fmt::format("picture \"{}/{:02}-{}.png\"", album.folder.string(), ++album.count, arguments.Get(0)));
}

const DriverCommands commands{
    {"drawing", "prints what the picture of this moment is made of, and its processor time", TellCost},
    {"picture FILE", "writes what the screen shows as a PNG file",
     [](Driver&, const Arguments& arguments) { Screenshot::Take().Save(arguments.Get(0)); }},
    {"album FOLDER", "keeps the stills of a script in this folder", OpenAlbum},
    {"still NAME", "takes a numbered picture, if an album is open", Still},
    {"screen WIDTH HEIGHT [LEFT BOTTOM RIGHT TOP]", "sets the screen's pixels and its unsafe edges, and steps a frame",
     SetScreen},
};

}  // namespace
