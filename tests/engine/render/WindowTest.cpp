#include "engine/render/Window.h"

#include <SDL.h>
#include <dlfcn.h>
#include <link.h>

#include "engine/core/Frame.h"
#include "engine/render/Screen.h"

namespace {

// A graphics driver allocates some things once. Were it unloaded at the end, the check for leaks would count them.
void KeepLibrariesLoaded() {
    std::vector<std::string> names;
    const auto note = [](dl_phdr_info* library, std::size_t, void* list) {
        static_cast<std::vector<std::string>*>(list)->emplace_back(library->dlpi_name);
        return 0;
    };
    dl_iterate_phdr(note, &names);
    for (const std::string& name : names) dlopen(name.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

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
    KeepLibrariesLoaded();
}

}  // namespace
