#include "engine/render/Window.h"

#include <SDL.h>

#include "engine/core/Frame.h"
#include "engine/render/Screen.h"

TEST(Window, KeepsItsSizeWhenTheGameStartsAnew) {
    setenv("SDL_VIDEODRIVER", "offscreen", true);
    const auto open = [] { Window::Current().Open("a game", {}); };
    {
        const Frame game;
        open();
        SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 640, 480);
    }
    const Frame next;
    open();
    EXPECT_EQ(Screen::Current().Size(), Vector2(640, 480));
}
