#include "engine/device/Clipboard.h"

#include <SDL.h>

#include "engine/core/Frame.h"

namespace {

struct OwnClipboard {
    std::string text;
};

bool HasDesktop() {
    return SDL_WasInit(SDL_INIT_VIDEO) && std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
}

}  // namespace

std::string Clipboard::Text() {
    if (!HasDesktop()) return Frame::Current().Room<OwnClipboard>().text;
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const std::string& text) {
    if (!HasDesktop()) Frame::Current().Room<OwnClipboard>().text = text;
    else if (SDL_SetClipboardText(text.c_str()) != 0) LogWarning("The clipboard refuses: {}", SDL_GetError());
}
