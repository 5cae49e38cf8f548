#include "game/views/SwayingSprite.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/Painter.h"

namespace Game {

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
