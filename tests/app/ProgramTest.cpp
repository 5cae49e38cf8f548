#include "app/Program.h"

#include <SDL.h>

#include "tests/fixtures/TempFolder.h"

namespace {

void Report(SDL_WindowEventID happened) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = happened;
    SDL_PushEvent(&event);
}

TEST(Program, StandsStillWhileItsWindowIsMinimised) {
    setenv("SDL_VIDEODRIVER", "offscreen", true);
    setenv("SDL_AUDIODRIVER", "dummy", true);
    const TempFolder data;
    App::Program program({.data = data.path, .offline = true, .window = true});
    std::optional<std::int64_t> framesBefore;
    const Subscription focus = program.frame.FocusEvent.Subscribe([&](bool focused) {
        if (!focused) {
            framesBefore = clocks.frameCount;
            return Report(SDL_WINDOWEVENT_RESTORED);
        }
        EXPECT_EQ(clocks.frameCount, framesBefore);
        program.frame.quitRequested = true;
    });
    Report(SDL_WINDOWEVENT_MINIMIZED);
    program.Run();
    EXPECT_TRUE(framesBefore);
}

}  // namespace
