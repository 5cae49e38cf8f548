#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/RectTransform.h"
#include "ui/hud/HudViewId.h"

namespace UI {

// Flies a part of a dialog to a view of the HUD, or from it: a level's goal to the quests' button. It aims at where the
// view stands when it is shown, also while the dialog keeps it off the screen.
class AnimationSetter : public Component {
public:
    Ref<RectTransform> uiElementTransform;
    HudViewId VaryPointSource = HudViewId::None;
    Curve curveX, curveY;  // two different ones bend the way
    float duration = 0.6f;
    bool startPointIsVariative = false;  // it comes from the HUD
    bool fitSizeInTheEnd = false;        // it takes the size of the view, or `overrideSize`
    Vector2 overrideSize{};
    bool fade = false;  // at the HUD's end; the element needs a CanvasGroup

    FIELDS(AnimationSetter, uiElementTransform, VaryPointSource, curveX, curveY, duration, startPointIsVariative,
           fitSizeInTheEnd, overrideSize, fade)

    // Returns the tween, which can be awaited. On a stage without the target view the element stays where it is.
    Tween Play();
};

}  // namespace UI
