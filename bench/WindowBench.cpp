#include <SDL.h>

#include <cstdlib>
#include <ctime>

#include "app/AppManager.h"
#include "app/Program.h"
#include "bench/Bench.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/StillPart.h"
#include "engine/render/Window.h"
#include "engine/render/gl/Gpu.h"
#include "game/camera/CameraController.h"
#include "game/stage/GameStageController.h"
#include "services/consent/GDPRManager.h"
#include "tests/fixtures/TempFolder.h"

using Game::GameStageController;

namespace {

// A new player's garden in a real window that nobody sees, on the virtual clock.
struct GardenInWindow {
    GardenInWindow() {
        setenv("SDL_VIDEODRIVER", "offscreen", true);
        setenv("SDL_AUDIODRIVER", "dummy", true);
        App::LaunchOptions options{.data = data.path, .offline = true};
        options.window = true;
        options.config = R"({"tutorial": false})";
        program.emplace(options);
        // Longer steps hurry through the loading screen.
        while (!GameStageController::IsWorldActive()) {
            program->frame.Step(0.25);
            App::AppManager::gdprManager->AcceptUnasked();
        }
        for (int i = 0; i < 30; ++i) program->frame.Step(0.1);
    }

    // A frame as long as the window wants it.
    double Step(bool touched) {
        if (SDL_Event event{.type = SDL_USEREVENT}; touched) SDL_PushEvent(&event);
        Window::Current().DeliverEvents();
        const double seconds = Window::Current().FrameTime();
        program->frame.Step(seconds);
        glFinish();
        return seconds;
    }

    // Of all threads, as a share of the time that passes in the game.
    double ProcessorLoad(bool touched) {
        glFinish();  // earlier frames may still be waiting to be drawn
        const std::clock_t start = std::clock();
        double passed = 0;
        while (passed < 1) passed += Step(touched);
        return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / passed;
    }

    const TempFolder data;
    std::optional<App::Program> program;
};

// How often each pixel of the screen is drawn in a garden that nobody touches: every quad adds one to the red of the
// pixels under it.
double Overdraw(GardenInWindow& game) {
    const RenderTarget target(Screen::Current().Size());
    DrawList list;
    StillParts stillParts;
    for (int picture = 0; picture < 60; ++picture) {
        game.program->frame.Step(0.05);
        DrawOrder::Current().RecordScreen(list, target.size);
        stillParts.Replace(list);
    }
    Gpu& gpu = Gpu::Current();
    gpu.DrawTo(target, list);

    const GLuint program = CompileProgram(R"(
        layout(location = 0) in vec2 position;
        uniform vec4 view;
        void main() { gl_Position = vec4((position - view.xy) / view.zw * 2. - 1., 0, 1); })",
                                          "out vec4 pixel; void main() { pixel = vec4(1. / 255., 0, 0, 0); }");
    glUseProgram(program);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    auto run = list.runs.begin();
    for (std::size_t i = 0; i < gpu.quads.size(); ++i) {
        while (run + 1 != list.runs.end() && run[1].firstQuad <= gpu.occlusion->origins[i]) ++run;
        const Rect view = run->setting.view;
        glUniform4f(glGetUniformLocation(program, "view"), view.min.x, view.min.y, view.Size().x, view.Size().y);
        glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_INT, reinterpret_cast<void*>(6 * sizeof(GLuint) * i));
    }
    std::vector<glm::u8vec4> pixels(target.size.x * target.size.y);
    glReadPixels(0, 0, target.size.x, target.size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    double sum = 0;
    for (const glm::u8vec4 pixel : pixels) sum += pixel.r;
    return sum / pixels.size();
}

struct Uploads {
    double mostInAFrame = 0, all = 0;  // megabytes
};

// All the way out and back in.
Uploads Zoom(GardenInWindow& game) {
    Uploads uploads;
    for (int frame = 0; frame <= 80; ++frame) {
        GameStageController::CurrentCamera()->SetZoom(Lerp(16.f, 3.f, std::abs(frame - 40) / 40.f));
        game.Step(true);
        const double megabytes = Gpu::Current().atlas.UploadedBytes() / 1e6;
        uploads = {std::max(uploads.mostInAFrame, megabytes), uploads.all + megabytes};
    }
    return uploads;
}

}  // namespace

BENCHMARK(Window) {
    GardenInWindow game;
    AtMost("the first screen is drawn", Overdraw(game), 2.5, "times over");

    const double touched = game.ProcessorLoad(true);
    for (int i = 0; i < 84; ++i) game.program->frame.Step(0.25);
    AtMost("processor time of a window that nobody touches", game.ProcessorLoad(false) / touched, 0.5,
           "of a touched one");

    AtMost("zooming uploads in one frame", Zoom(game).mostInAFrame, 2, "MB");
    Zoom(game);
    AtMost("zooming a third time uploads in all", Zoom(game).all, 2, "MB");
}
