#pragma once

#include "engine/core/Event.h"
#include "engine/core/Math.h"

union SDL_Event;

// What the player looks at: the inside of the window, or without one a screen of the same size that nobody sees.
// Places on it are pixels from its lower left corner.
class Screen {
public:
    static Screen& Current();

    Vector2 Size() const { return size; }
    float Aspect() const { return size.x / size.y; }
    // The interface, and how far a finger may wobble, are measured in units that grow with the screen.
    static constexpr float shorterSideInUnits = 900;
    float PixelsPerInterfaceUnit() const { return std::min(size.x, size.y) / shorterSideInUnits; }
    Rect Area() const { return {{}, size}; }
    // The part that no notch and no rounded corner hides.
    Rect SafeArea() const { return {hidden.min, size - hidden.max}; }

    // `hiddenEdges` says how many pixels are unsafe: `min` at the left and the bottom, `max` at the right and the top.
    void Resize(Vector2Int pixels, Rect hiddenEdges = {});
    Event<> ResizedEvent;

    // All that the window receives, between two frames.
    Event<const SDL_Event&> WindowEvent;
    // Mouse positions in those events count from the upper left, and not always in pixels.
    Vector2 FromWindow(Vector2 point) const { return {point.x * windowScale, size.y - point.y * windowScale}; }
    float windowScale = 1;

    float pixelsPerPoint = 1;  // the tool windows are measured in points, as large as the desktop has its own

private:
    Vector2 size{1600, 900};
    Rect hidden;
};
