#include "engine/render/Window.h"

#include <SDL.h>

#include <thread>

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"
#include "engine/render/DesktopScale.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Picture.h"
#include "engine/render/Screen.h"
#include "engine/render/StillPart.h"
#include "engine/render/gl/Gpu.h"

namespace {

[[noreturn]] void Fail(std::string_view reason) {
    throw std::runtime_error(fmt::format(
        "The game cannot open its window: {}.\nWithout a display, --picture FILE SECONDS writes what it would show.",
        reason));
}

// The desktop's side of the window. It stays open when the game starts anew: where the player has put it, as large or
// over the whole screen. The desktop closes it when the program ends, even if it is the desktop that has gone.
SDL_Window* desktopWindow = nullptr;

void StartVideo(const char* applicationName) {
    SDL_SetHint(SDL_HINT_APP_NAME, applicationName);  // for the desktop's volume control, among others
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // A click on the window counts also when another one had the keyboard.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail(SDL_GetError());
    // SDL falls back on windows that nobody sees, which is right only for those who asked for them.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy") && !SDL_getenv("SDL_VIDEODRIVER")) Fail("there is no display");

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (const SDL_GLattr bits : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_STENCIL_SIZE})
        SDL_GL_SetAttribute(bits, 8);
}

constexpr char widthKey[] = "WindowWidth", heightKey[] = "WindowHeight";
constexpr int leastSide = 320;

// What the window had last, and before that the screen's size: as much of it as the desktop has room for.
Vector2Int FirstSize() {
    constexpr int titleBar = 40;
    const Preferences& last = Preferences::Current();
    const Vector2Int usual = Vector2(Screen::Current().Size()) * DesktopScale();
    const Vector2 wanted(std::max(last.GetInt(widthKey, usual.x), leastSide),
                         std::max(last.GetInt(heightKey, usual.y), leastSide));
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return wanted;
    return wanted * std::min({1.f, room.w / wanted.x, (room.h - titleBar) / wanted.y});
}

void SetIcon(SDL_Window* window, const Sprite& icon) {
    if (!icon) return;
    std::string pixels = icon.Find()->UnpackPixels(0);
    const Vector2Int size = icon.Find()->slotSize;
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), size.x, size.y, 32, 4 * size.x, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

}  // namespace

Window& Window::Current() { return Frame::Current().Room<Window>(); }

Window::Window() = default;

Window::~Window() {
    if (context) SDL_GL_DeleteContext(context);
}

void Window::Open(const char* title, const Sprite& icon) {
    if (!desktopWindow) {
        StartVideo(title);
        const Vector2Int size = FirstSize();
        desktopWindow =
            SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
    }
    window = desktopWindow;
    if (window) context = SDL_GL_CreateContext(window);
    if (!context) Fail(fmt::format("it needs OpenGL ES 3 ({})", SDL_GetError()));
    synchronised = SDL_GL_SetSwapInterval(1) == 0;
    SDL_SetWindowMinimumSize(window, leastSide, leastSide);
    SetIcon(window, icon);
    TakeSize();
    lastTouched = clocks.real;
    list = std::make_unique<DrawList>();
    stillParts = std::make_unique<StillParts>();
    quitting = Frame::Current().QuitEvent.Subscribe([this] { RememberSize(); });
    drawing = Frame::Current().DrawEvent.Subscribe([this] {
        Draw();
        Content::Current().Release();  // most of what was read is copied or on the graphics card now
    });
}

void Window::DeliverEvents() {
    // Polling would stop at a mark that waiting for events leaves among them, and deliver the rest a frame late.
    SDL_PumpEvents();
    for (SDL_Event event; SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;) {
        Handle(event);
        Screen::Current().WindowEvent.Raise(event);
    }
}

void Window::Handle(const SDL_Event& event) {
    lastTouched = clocks.real;
    if (event.type == SDL_QUIT) Frame::Current().quitRequested = true;
    if (event.type == SDL_KEYDOWN && event.key.keysym.sym == SDLK_F11 && !event.key.repeat)
        SDL_SetWindowFullscreen(window, ~SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP);
    if (event.type != SDL_WINDOWEVENT) return;
    switch (event.window.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return TakeSize();
    case SDL_WINDOWEVENT_MINIMIZED: minimised = true; return;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_SHOWN: minimised = false; return;
    }
}

void Window::TakeSize() {
    Vector2Int points, pixels;
    SDL_GetWindowSize(window, &points.x, &points.y);
    SDL_GL_GetDrawableSize(window, &pixels.x, &pixels.y);
    Screen::Current().windowScale = static_cast<float>(pixels.y) / std::max(points.y, 1);
    Screen::Current().pixelsPerPoint = Screen::Current().windowScale * DesktopScale();
    Screen::Current().Resize(pixels);
}

void Window::RememberSize() const {
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) return;
    Vector2Int size;
    SDL_GetWindowSize(window, &size.x, &size.y);
    Preferences::Current().SetInt(widthKey, size.x);
    Preferences::Current().SetInt(heightKey, size.y);
}

bool Window::Rests() const {
    constexpr double restsAfter = 20;  // seconds, by when the longest letter has written itself
    return minimised || clocks.real - lastTouched > restsAfter;
}

double Window::FrameTime() const {
    constexpr double restingFrameTime = 0.05;
    if (Rests()) return restingFrameTime;
    // Where the monitor sets the pace, waking a little early keeps a frame from missing its turn.
    return (synchronised ? 0.9 : 1.0) / Frame::Current().targetFrameRate;
}

void Window::AwaitFrame(std::chrono::steady_clock::time_point last) const {
    const auto due = last + std::chrono::duration<double>(FrameTime());
    if (!Rests()) return std::this_thread::sleep_until(due);
    const std::chrono::duration<double, std::milli> left = due - std::chrono::steady_clock::now();
    if (left.count() > 0) SDL_WaitEventTimeout(nullptr, CeilToInt(left.count()));
}

void Window::Draw() {
    DrawOrder::Current().RecordScreen(*list, Screen::Current().Size());
    stillParts->Replace(*list);
    Gpu::Current().DrawToWindow(*list, !Rests());
    if (picturesUntilShown > 0 && --picturesUntilShown == 0) SDL_ShowWindow(window);
    SDL_GL_SwapWindow(window);
}
