#pragma once

#include <array>
#include <functional>
#include <optional>

#include "engine/core/Clock.h"
#include "engine/input/Touch.h"

// Knows what has appeared, changed or gone since the player decided on a touch. A finger decides some time before it
// comes down, and the second half of a double tap decides with the first: it must not press what the first has brought.
class Sight {
public:
    // The picture of the frame before is on the screen from now on.
    void StartFrame() { starts[clocks.frameCount % starts.size()] = clocks.real; }
    // All that is on the screen counts as new, because something that covered it has come or gone.
    void Renew() { renewed = clocks.frameCount; }

    using Look = std::function<Seen(Vector2 point)>;  // tells what is there now
    // Whether a finger that comes down means what it hits.
    bool IsMeant(const Touch& touch, const Look& look) const;
    // Whether it hits what has opened over the thing on the board that the player taps for the second time.
    bool HitsNewCover(const Touch& touch, const Look& look) const;
    void NoteEnd(const Touch& touch);

private:
    struct Tap {
        Touch touch;
        RealMoment endedAt;
    };

    bool Repeats(const Touch& touch, float units) const;

    RealMoment StartOf(std::int64_t frame) const { return starts[frame % starts.size()]; }

    std::array<RealMoment, 128> starts{};  // of the latest frames
    std::int64_t renewed = 0;
    std::optional<Tap> last;  // none after a finger that did something else
};
