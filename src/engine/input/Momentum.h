#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Math.h"

// How fast a finger moves, so that what it drags can glide on. A finger that rests before it lifts has none.
class Momentum {
public:
    void Start(Vector2 position) { *this = {}, last = position, lastAt = clocks.real; }

    // Records the position. Call it once a frame, and at the release.
    void Follow(Vector2 position) {
        const auto seconds = static_cast<float>(clocks.real - lastAt);
        if (seconds <= 0) return;
        velocity = Lerp(velocity, (position - last) / seconds, 1 - std::exp(-seconds / memory));
        last = position;
        lastAt = clocks.real;
    }

    Vector2 Velocity() const { return velocity; }  // per second

private:
    static constexpr float memory = 0.03f;  // seconds

    Vector2 velocity{}, last{};
    RealMoment lastAt;
};
