#pragma once

#include "engine/render/SpriteRenderer.h"

namespace Game {

// A picture that is never quite still: a tree in the wind, a boat on the swell, a billow of mist. It only moves as it
// is drawn, so it costs nothing off screen, and no two move in step. What is asleep, and so grey, stands still.
class SwayingSprite : public SpriteMeshRenderer {
public:
    float lean = 0;          // sideways, for each unit of height
    float swell = 0;         // a share of its size
    Vector2 flutter{};       // a share of its width and height, twelve times as fast
    Vector2 drift{};         // world units
    float period = 4;        // seconds
    bool onlyAwake = false;  // for a glint: what sleeps does not sparkle
    FIELDS(SwayingSprite, Inherited<SpriteMeshRenderer>(*this), lean, swell, flutter, drift, period, onlyAwake)

    void OnCreated() override;
    void Draw(Painter& painter) override;

private:
    float phase = 0;
};

}  // namespace Game
