#include "engine/input/Sight.h"

#include "engine/render/Screen.h"

namespace {

constexpr double reaction = 0.3;       // seconds from the decision until the finger is down
constexpr double longestPause = 0.5;   // between the halves of a double tap
constexpr double longestSeries = 1.2;  // of taps that were all decided with the first
constexpr double reading = 0.6;        // without a tap, until a price that has come under the finger is read

// In units of the interface: how far a finger trembles that taps, how far it strays that means the same spot again, and
// how far apart the halves of a double tap may lie.
constexpr float trembling = 24, straying = 32, doubleTap = 60;

bool AreWithin(float units, Vector2 a, Vector2 b) {
    return glm::distance(a, b) < units * Screen::Current().PixelsPerInterfaceUnit();
}

}  // namespace

bool Touch::HasMoved() const { return !AreWithin(trembling, start, position); }

bool Sight::Repeats(const Touch& touch, float units) const {
    if (!last || last->touch.HasMoved() || !AreWithin(units, last->touch.start, touch.start)) return false;
    const double pause = touch.startedAt - last->endedAt;
    const bool hadThisPrice = last->touch.hit.costs && last->touch.hit.thing == touch.hit.thing;
    if (touch.hit.costs && !hadThisPrice) return pause <= reading;
    return pause <= longestPause && touch.startedAt - last->touch.startedAt <= longestSeries;
}

bool Sight::IsMeant(const Touch& touch, const Look& look) const {
    // What the player's own drag has made is expected on the board, and may be taken as soon as it shows.
    const bool isOwn = last && last->touch.HasMoved() && !last->touch.hit.onOverlay && !touch.hit.onOverlay &&
                       touch.hit.since < clocks.frameCount;
    const std::int64_t changed = isOwn ? renewed : std::max(touch.hit.since, renewed);
    const bool repeats = Repeats(touch, doubleTap);
    if (repeats && changed >= last->touch.startFrame) return false;

    // What changed in one frame is seen when the next begins, and the finger may have come down right after the frame
    // before this one had begun.
    const std::int64_t age = clocks.frameCount - changed;
    if (!repeats && changed > 0 && age < std::ssize(starts) &&
        (age == 0 || StartOf(clocks.frameCount - 1) - StartOf(changed + 1) < reaction))
        return false;

    // It strikes where the last tap has used up what it hit.
    const bool strays = Repeats(touch, straying) && touch.hit.thing != last->touch.hit.thing;
    return !strays || look(last->touch.start).thing == last->touch.hit.thing;
}

bool Sight::HitsNewCover(const Touch& touch, const Look& look) const {
    return touch.hit.onOverlay && Repeats(touch, doubleTap) && !last->touch.hit.onOverlay &&
           look(last->touch.start).onOverlay;
}

void Sight::NoteEnd(const Touch& touch) {
    // Who goes on tapping has not yet looked at what the first tap has brought.
    if (touch.meant) last = Tap{touch, clocks.real};
    else if (Repeats(touch, doubleTap)) last->endedAt = clocks.real;
}
