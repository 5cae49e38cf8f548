#pragma once

#include <memory>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/render/Sprite.h"

class StillParts;
struct DrawList;
struct SDL_Window;
union SDL_Event;

// The game's window on the desktop. While it is open, every frame is drawn into it and the Screen has its size.
// F11 switches to the whole screen and back. It stays as it is when the game starts anew. When nobody has touched it
// for a while it rests, and only every third frame is drawn.
class Window {
public:
    static Window& Current();
    static bool IsOpen() { return Current().context; }

    Window();
    ~Window();

    // Before anything is drawn. Throws, with a message for the player, where no window can be had.
    void Open(const char* title, const Sprite& icon);

    // Between two frames: tells the game what the player and the desktop have done.
    void DeliverEvents();
    // Whether presenting a frame waits for the monitor's refresh.
    bool KeepsPace() const { return synchronised && !minimised && skipped == 0; }

private:
    void Handle(const SDL_Event& event);
    void TakeSize();
    bool Rests() const;
    void Draw();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    bool synchronised = false;
    bool minimised = false;
    bool hasDrawn = false;
    RealMoment lastTouched;
    int skipped = 0;  // frames since the last one drawn
    std::unique_ptr<DrawList> list;
    std::unique_ptr<StillParts> stillParts;
    Subscription drawing;
};
