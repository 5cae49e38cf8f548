#include "game/tools/AnimationHelpers.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/SpriteRenderer.h"

namespace Game {

COMPONENT(AnimatedFlagSwitch)
COMPONENT(AnimatorStateKeeper)

Routine SimpleAnimations::AnimateTextWithDots(std::function<void(std::string_view)> update, double delay) {
    for (std::size_t count = 1;; count = count % 3 + 1) {
        update(std::string_view("...", count));
        co_await Seconds(delay);
    }
}

Tween DOColor(SpriteMeshRenderer& renderer, Color colorTo, float duration) {
    return Tween::Value(renderer, 0.f, 1.f, duration, [&renderer, from = renderer.color, colorTo](float share) {
        renderer.color = Lerp(from, colorTo, share);
    });
}

void AnimatedFlagSwitch::OnEnabled() {
    cachedValue = isActive;
    whileEnabled += Frame::Current().AnimatedEvent.Subscribe([this] {
        if (std::exchange(cachedValue, isActive) != isActive) ChangeEvent.Raise(isActive);
    });
}

void AnimatorStateKeeper::OnStart() {
    if (Animator* animator = Object().Get<Animator>()) animator->keepStateWhenDisabled = true;
}

}  // namespace Game
