#pragma once

#include <climits>
#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Math.h"

enum class TouchPhase { Began, Moved, Ended, Cancelled };

// What a finger on some point of the screen would touch.
struct Seen {
    const void* thing = nullptr;  // only to be compared, for it may be gone; none on bare ground
    RealMoment since;             // when it came there or changed; the beginning of that frame
    bool onOverlay = false;
    int layer = INT_MAX;  // in which it is drawn: what hangs over the board can be behind something there
    bool costs = false;   // a button with a price
    float reach = 24;     // units of the interface that a finger may move and still only taps it
};

// A finger, or the mouse while a button is held. Points on the screen are pixels from its lower left corner.
struct Touch {
    // The ids of the mouse; fingers have theirs from 0 on.
    static constexpr int leftButton = -1, otherButton = -2;

    int id = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position{};
    Vector2 start{};
    RealMoment startedAt;
    Seen hit{};         // what it came down on
    bool meant = true;  // false: the player had not yet seen that there. Such a finger may scroll, but presses nothing

    // In a full garden there is no free ground to drag, so the mouse's other buttons drag it wherever it is, and do
    // nothing else.
    bool LooksAround() const { return id == otherButton; }
    // Whether it is so far from its start that it drags. A finger that taps trembles a little.
    bool HasMoved() const { return HasMovedFrom(start); }
    bool HasMovedFrom(Vector2 point) const;
    bool drags = false;  // it has been, though it may have come back
    Vector2 restsAt{};   // around this point it has only trembled lately
};

// What lies over the board: the interface. A touch that begins on it stays with it, wherever the finger moves.
class TouchOverlay {
public:
    virtual std::optional<Seen> Look(Vector2 point) = 0;  // none where the board shows
    virtual void BeginTouch(const Touch& touch) = 0;      // also one that goes to the board
    virtual void FollowTouch(const Touch& touch) = 0;     // only one of its own
    virtual bool TakeWheel(Vector2 position, float notches) = 0;

protected:
    ~TouchOverlay() = default;
};
