#pragma once

#include <functional>
#include <optional>

#include "engine/core/Clock.h"
#include "engine/input/Touch.h"

// Knows what has appeared, changed or gone since the player decided on a touch. A finger decides some time before it
// comes down, and the second half of a double tap decides with the first: it must not press what the first has brought,
// and pays nothing. Who taps a third time means it, and from then on each tap counts.
class Sight {
public:
    // All that is on the screen counts as new, because something that covered it has come or gone.
    void Renew() { renewed = clocks.real; }
    // Something has opened over it. If that does not answer the touch that has just ended, it came by itself, and
    // fingers that are on their way were meant for something else.
    void NoteCover(bool mayBeAnAnswer);

    using Look = std::function<Seen(Vector2 point)>;  // tells what is there now
    // Whether a finger that comes down means what it hits.
    bool IsMeant(const Touch& touch, const Look& look) const;
    // Whether it hits what has opened over the thing on the board that the player taps for the second time.
    bool HitsNewCover(const Touch& touch, const Look& look) const;
    void NoteEnd(const Touch& touch);

private:
    struct Tap {
        Touch touch;
        RealMoment endedAt;  // also of those after it, in the same place, that meant nothing
        int count = 1;       // with those, and on a price with all before it
    };

    bool IsNearLast(const Touch& touch, float units) const;
    bool Repeats(const Touch& touch, float units) const;
    bool PaysAgain(const Touch& touch) const;

    RealMoment renewed, surprised;
    std::optional<Tap> last;  // none after a finger that did something else
};
