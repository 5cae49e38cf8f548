#pragma once

#include <functional>

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/data/Types.h"

class SpriteMeshRenderer;

namespace Game {

namespace SimpleAnimations {
// Tells ".", "..", "...", and from the start again, for ever: the first at once, then one every `delay` seconds.
Routine AnimateTextWithDots(std::function<void(std::string_view dots)> update, double delay);
}  // namespace SimpleAnimations

// From the colour that it has at the call.
Tween DOColor(SpriteMeshRenderer& renderer, Color colorTo, float duration);

// Lets a clip tell the game something: it moves `isActive`, and every change is reported.
class AnimatedFlagSwitch : public Component {
public:
    bool isActive = false;
    FIELDS(AnimatedFlagSwitch, isActive)

    bool IsActive() const { return isActive; }
    Event<bool> ChangeEvent;

    void OnEnabled() override;

private:
    bool cachedValue = false;
};

// The animator on its object remembers its state while the object is switched off.
class AnimatorStateKeeper : public Component {
public:
    void OnStart() override;
};

}  // namespace Game
