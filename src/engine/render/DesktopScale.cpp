#include "engine/render/DesktopScale.h"

#include <SDL.h>
#include <X11/Xlib.h>

#include <algorithm>
#include <memory>
#include <string_view>

#include "engine/data/Text.h"

float DesktopScale() {
    constexpr float usualResolution = 96;
    if (SDL_GetCurrentVideoDriver() != std::string_view("x11")) return 1;
    const std::unique_ptr<Display, int (*)(Display*)> display(XOpenDisplay(nullptr), XCloseDisplay);
    const char* resolution = display ? XGetDefault(display.get(), "Xft", "dpi") : nullptr;
    return resolution ? std::max(TryParseInt(resolution).value_or(0) / usualResolution, 1.f) : 1;
}
