#include "engine/input/WindowEvents.h"

#include <SDL2/SDL_events.h>

#include <optional>

#include "engine/input/Input.h"
#include "engine/render/Screen.h"

namespace {

constexpr std::pair<SDL_Keycode, Key> namedKeys[] = {
    {SDLK_ESCAPE, Key::Escape}, {SDLK_AC_BACK, Key::Escape},
    {SDLK_RETURN, Key::Enter},  {SDLK_KP_ENTER, Key::Enter},
    {SDLK_TAB, Key::Tab},       {SDLK_SPACE, Key::Space},
    {SDLK_DELETE, Key::Delete}, {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_LEFT, Key::Left},     {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},         {SDLK_DOWN, Key::Down},
    {SDLK_HOME, Key::Home},     {SDLK_END, Key::End},
    {SDLK_PAGEUP, Key::PageUp}, {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_LCTRL, Key::Control}, {SDLK_RCTRL, Key::Control},
    {SDLK_LSHIFT, Key::Shift},  {SDLK_RSHIFT, Key::Shift},
};

std::optional<Key> KeyOf(const SDL_Keysym& symbol) {
    const auto letter = [](int place) { return static_cast<Key>(static_cast<int>(Key::A) + place); };
    for (const auto& [code, key] : namedKeys)
        if (code == symbol.sym) return key;
    if (symbol.sym >= SDLK_a && symbol.sym <= SDLK_z) return letter(symbol.sym - SDLK_a);
    // Keyboards of other alphabets have their shortcuts where the Latin letters would be.
    if (symbol.sym > SDLK_DELETE && symbol.scancode >= SDL_SCANCODE_A && symbol.scancode <= SDL_SCANCODE_Z)
        return letter(symbol.scancode - SDL_SCANCODE_A);
    return {};
}

}  // namespace

void HandleWindowEvent(Input& input, const SDL_Event& event) {
    const Screen& screen = Screen::Current();
    const auto fromShare = [&](Vector2 share) { return Vector2(share.x, 1 - share.y) * screen.Size(); };
    const auto fromWindow = [&](int x, int y) { return screen.FromWindow(Vector2(x, y)); };
    const auto finger = [&] { return static_cast<int>(event.tfinger.fingerId & INT32_MAX); };
    const auto button = [&] { return event.button.button == SDL_BUTTON_LEFT ? Touch::leftButton : Touch::otherButton; };

    // SDL repeats the first finger as a mouse.
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.which == SDL_TOUCH_MOUSEID) return;
        if (event.type == SDL_MOUSEBUTTONDOWN) return input.Press(button(), fromWindow(event.button.x, event.button.y));
        return input.Release(button(), fromWindow(event.button.x, event.button.y));
    case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID) return;
        for (const int id : {Touch::leftButton, Touch::otherButton})
            input.Move(id, fromWindow(event.motion.x, event.motion.y));
        return;
    case SDL_MOUSEWHEEL: return input.TurnWheel(event.wheel.preciseY);
    case SDL_FINGERDOWN: return input.Press(finger(), fromShare({event.tfinger.x, event.tfinger.y}));
    case SDL_FINGERMOTION: return input.Move(finger(), fromShare({event.tfinger.x, event.tfinger.y}));
    case SDL_FINGERUP: return input.Release(finger(), fromShare({event.tfinger.x, event.tfinger.y}));
    case SDL_KEYDOWN:
        if (const auto key = KeyOf(event.key.keysym)) input.PressKey(*key);
        return;
    case SDL_KEYUP:
        if (const auto key = KeyOf(event.key.keysym)) input.ReleaseKey(*key);
        return;
    case SDL_TEXTINPUT: return input.Type(event.text.text);
    }
}
