#pragma once

#include <chrono>
#include <memory>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/render/Sprite.h"

class StillParts;
struct DrawList;
struct SDL_Window;
union SDL_Event;

// The game's window on the desktop. While it is open, every frame is drawn into it and the Screen has its size.
// F11 switches to the whole screen and back. It stays as it is when the game starts anew, and the next run opens it as
// large as it was. When nobody has touched it for a while it rests, and the game needs fewer frames.
class Window {
public:
    static Window& Current();
    static bool IsOpen() { return Current().context; }

    Window();
    ~Window();

    // Before anything is drawn. Throws, with a message for the player, where no window can be had.
    void Open(const char* title, const Sprite& icon);

    // Between two frames: waits until the next one is due, or somebody touches the resting window.
    void AwaitFrame(std::chrono::steady_clock::time_point last) const;
    // Then tells the game what the player and the desktop have done.
    void DeliverEvents();
    // A visible window that lacks the keyboard is still being watched.
    bool IsMinimised() const { return minimised; }
    // In seconds.
    double FrameTime() const;

private:
    void Handle(const SDL_Event& event);
    void TakeSize();
    void RememberSize() const;
    bool Rests() const;
    void Draw();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    bool synchronised = false;
    bool minimised = false;
    int picturesUntilShown = 2;  // a software driver's first one comes out black
    RealMoment lastTouched;
    std::unique_ptr<DrawList> list;
    std::unique_ptr<StillParts> stillParts;
    Subscription drawing, quitting;
};
