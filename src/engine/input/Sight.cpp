#include "engine/input/Sight.h"

#include "engine/render/Screen.h"

namespace {

// In seconds.
constexpr double reaction = 0.18;      // until a finger can follow what the eyes have just seen
constexpr double priceReaction = 0.3;  // until it can pay
constexpr double surprise = 0.5;       // until a finger that was on its way elsewhere has come down
constexpr double longestPause = 0.5;   // between the halves of a double tap
constexpr double longestSeries = 1.2;  // of taps on the board that were all decided with the first
constexpr double reading = 0.6;        // without a tap, until a price that has come under the finger is read
constexpr double longestBreak = 1.5;   // between taps on one price, and until one in the place of a button is read

constexpr float doubleTap = 60;  // units of the interface between its halves

bool AreWithin(float units, Vector2 a, Vector2 b) {
    return glm::distance(a, b) < units * Screen::Current().PixelsPerInterfaceUnit();
}

}  // namespace

bool Touch::HasMovedFrom(Vector2 point) const { return !AreWithin(hit.reach, point, position); }

void Sight::NoteCover(bool mayBeAnAnswer) {
    const bool isAnswer = mayBeAnAnswer && last && last->endedAt == clocks.real;
    if (!isAnswer) surprised = clocks.real;
}

bool Sight::IsNearLast(const Touch& touch, float units) const {
    return last && !last->touch.HasMoved() && AreWithin(units, last->touch.start, touch.start);
}

bool Sight::Repeats(const Touch& touch, float units) const {
    if (!IsNearLast(touch, units)) return false;
    const double pause = touch.startedAt - last->endedAt;
    const bool staysOnInterface = touch.hit.onOverlay && last->touch.hit.onOverlay;
    if (touch.hit.costs) return pause <= (staysOnInterface && last->count == 1 ? longestBreak : reading);
    return pause <= longestPause &&
           (staysOnInterface ? last->count == 1 : touch.startedAt - last->touch.startedAt <= longestSeries);
}

bool Sight::PaysAgain(const Touch& touch) const {
    return last && !last->touch.HasMoved() && last->touch.hit.costs && touch.hit.costs &&
           last->touch.hit.thing == touch.hit.thing && touch.startedAt - last->endedAt <= longestBreak;
}

bool Sight::IsMeant(const Touch& touch, const Look& look) const {
    // Also when its own taps have raised the price.
    if (PaysAgain(touch)) return last->count > 1 || touch.startedAt - last->endedAt > longestPause;

    if (touch.hit.onOverlay && surprised.IsSet() && touch.startedAt - surprised < surprise) return false;

    // What the player's own drag has made is expected on the board, and may be taken as soon as it shows.
    const bool isOwn = last && last->touch.HasMoved() && !last->touch.hit.onOverlay && !touch.hit.onOverlay &&
                       touch.hit.since < clocks.real;
    const RealMoment changed = isOwn ? renewed : std::max(touch.hit.since, renewed);
    // What the last frame has brought shows only since its end, however long it took.
    const double wait = std::max(touch.hit.costs ? priceReaction : reaction, 1.5 * clocks.realDelta);
    const bool isNew = Repeats(touch, doubleTap) ? changed >= last->touch.startedAt
                                                 : changed.IsSet() && touch.startedAt - changed < wait;
    if (isNew) return false;

    // It strikes where the last tap has used up what it hit.
    const bool strays = Repeats(touch, touch.hit.reach) && touch.hit.thing != last->touch.hit.thing;
    return !strays || look(last->touch.start).thing == last->touch.hit.thing;
}

bool Sight::HitsNewCover(const Touch& touch, const Look& look) const {
    return touch.hit.onOverlay && Repeats(touch, doubleTap) && !last->touch.hit.onOverlay &&
           look(last->touch.start).onOverlay;
}

void Sight::NoteEnd(const Touch& touch) {
    // Who goes on tapping has not yet looked at what the first tap has brought.
    if (PaysAgain(touch) || (!touch.meant && IsNearLast(touch, doubleTap))) {
        last->endedAt = clocks.real;
        ++last->count;
    } else if (touch.meant) {
        last = Tap{touch, clocks.real};
    }
}
