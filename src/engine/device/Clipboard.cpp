#include "engine/device/Clipboard.h"

#include <SDL.h>

#include "engine/core/Frame.h"
#include "engine/device/Desktop.h"

namespace {

struct OwnClipboard {
    std::string text;
};

}  // namespace

std::string Clipboard::Text() {
    if (!Desktop::IsPresent()) return Frame::Current().Room<OwnClipboard>().text;
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const std::string& text) {
    if (!Desktop::IsPresent()) Frame::Current().Room<OwnClipboard>().text = text;
    else if (SDL_SetClipboardText(text.c_str()) != 0) LogWarning("The clipboard refuses: {}", SDL_GetError());
}
