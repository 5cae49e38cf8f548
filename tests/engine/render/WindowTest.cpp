/*
 * Opens the real window on SDL's offscreen driver and checks its size across runs, its visibility,
 * its events and the memory used for pictures. Each test makes a Frame before it opens the window,
 * and reaches the window itself through the current GL context.
 */
#include "engine/render/Window.h"

#include <SDL.h>

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/render/Screen.h"
#include "engine/render/Sprite.h"
#include "tests/fixtures/TempFolder.h"

namespace {

void OpenUnseen() {
    // Must be set before Open starts SDL's video, which reads it then.
    setenv("SDL_VIDEODRIVER", "offscreen", true);
    Window::Current().Open("a game", {});
}

TEST(Window, KeepsItsSizeWhenTheGameStartsAnew) {
    const TempFolder data;
    {
        // The scope ends this game before the next Frame begins, while the data folder outlives
        // both.
        const Frame game;
        DataFolder::Open(data.path);
        OpenUnseen();
        SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 640, 480);
    }
    const Frame next;
    DataFolder::Open(data.path);
    // Read before the window opens again, so the height comes from the first run.
    EXPECT_EQ(Preferences::Current().GetInt("WindowHeight"), 480) << "for the next run";
    OpenUnseen();
    EXPECT_EQ(Screen::Current().Size(), Vector2(640, 480));
}

TEST(Window, LetsTheScreenLock) {
    const Frame game;
    OpenUnseen();
    // SDL keeps the screen awake by default, so opening the window has to allow the lock again.
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST(Window, AppearsOnceAndStaysHiddenWhenThePlayerHidesIt) {
    Frame game;
    OpenUnseen();
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    const auto isShown = [&] {
        game.Step(0.1);
        return (SDL_GetWindowFlags(window) & SDL_WINDOW_SHOWN) != 0;
    };
    // The first step may still be bringing the window up, so its answer is not checked.
    isShown();
    EXPECT_TRUE(isShown());
    SDL_HideWindow(window);
    EXPECT_FALSE(isShown());
}

TEST(Window, DeliversWhatEndsItsRestInTheNextFrame) {
    Frame game;
    OpenUnseen();
    Window::Current().DeliverEvents();
    // Without a place to put it, an event that ends the wait stays in the queue; otherwise the
    // wait ends after a millisecond.
    SDL_WaitEventTimeout(nullptr, 1);
    SDL_Event event{.type = SDL_QUIT};
    SDL_PushEvent(&event);
    Window::Current().DeliverEvents();
    EXPECT_TRUE(game.quitRequested);
}

// Pictures lie between their pixels in the package, so asking for the sizes of all reads nearly the whole file.
TEST(Window, KeepsNoPackedPicturesInMemory) {
    Frame game;
    OpenUnseen();
    game.Step(0.1);
    for (const std::string& name : Content::Current().Names("Picture")) EXPECT_GT(Sprite(name.c_str()).Size().x, 0);
    // Measured while the pages read for the sizes still count; the next step must give back more
    // than 20 MiB.
    const std::int64_t before = MemoryUse::Measure().current;
    game.Step(0.1);
    EXPECT_LT(MemoryUse::Measure().current, before - (20 << 20));
}

}  // namespace
