#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/Painter.h"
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

COMPONENT(SwayingSprite)

void SwayingSprite::OnCreated() {
    SpriteMeshRenderer::OnCreated();
    phase = Random::Cosmetic().Value();
}

void SwayingSprite::Draw(Painter& painter) {
    constexpr float greyOfSleep = 0.25f;  // scenery is a little grey too, and awake
    if (onlyAwake && look.grey >= greyOfSleep) return;
    if (look.grey < greyOfSleep) {
        const auto angle =
            static_cast<float>(2 * std::numbers::pi * std::fmod(clocks.engine.value / period + phase, 1));
        const float wave = std::sin(angle), lateWave = std::cos(angle);
        const Vector2 scale = 1 + swell * wave - flutter * (0.5f + 0.5f * std::sin(12 * angle));
        painter.transform =
            painter.transform * Affine{{scale.x, 0}, {lean * wave, scale.y}, {drift.x * wave, drift.y * lateWave, 0}};
    }
    SpriteMeshRenderer::Draw(painter);
}

}  // namespace Game
