/*
 * Turns touches into clicks and shows the state of the button by sprite, nudge and scale. A press
 * and its release both go through SetPressed, which acts only on a change; a click then raises an
 * event, or a refusal with a shake.
 */
#include "engine/ui/Button.h"

#include <numbers>

#include "engine/core/ComponentClass.h"

COMPONENT(Button)

namespace {

constexpr float pressDepth = 6, pressSeconds = 0.06f, releaseSeconds = 0.18f;
constexpr float shakeWidth = 6, shakeCount = 3, shakeSeconds = 0.24f;

}  // namespace

void Button::OnEnabled() {
    PointerHandler::OnEnabled();
    ShowState();
}

void Button::OnDisabled() {
    PointerHandler::OnDisabled();
    SetPressed(false);
    scaling.Kill(true);
    shaking.Kill(true);
}

bool Button::OnPress(const Touch&) {
    SetPressed(IsInteractable());
    return true;
}

void Button::OnRelease(const Touch&, bool click) {
    SetPressed(false);
    if (!click) return;
    // A button that is held back only from outside, as by its group, neither clicks nor shakes.
    if (IsInteractable()) {
        OnClick();
        ClickEvent.Raise();
    } else if (!interactable) {
        Shake();
        RefusedEvent.Raise();
    }
}

void Button::SetPressed(bool value) {
    if (std::exchange(pressed, value) == value) return;
    ShowState();
    if (face) face->Rectangle().nudge.y = pressed ? -pressDepth : 0;
    if (pressedScale == 1) return;
    // Taken only at rest: a press during the way back would otherwise keep a half-grown scale as
    // the new rest.
    if (pressed && !scaling.IsActive()) restScale = Object().localScale;
    scaling.Kill(!pressed);  // also a tap within one frame is seen
    scaling = pressed ? Tween::Scale(Object(), restScale * pressedScale, pressSeconds)
                      : Tween::Scale(Object(), restScale, releaseSeconds).SetEase(Ease::OutBack);
    scaling.SetUnscaled();
}

// A group that is out of use, like a dialog on its way out, does not turn its buttons grey.
void Button::ShowState() {
    if (image) image->overrideSprite = !interactable ? disabledSprite : pressed ? pressedSprite : Sprite();
    if (face) face->muted = !interactable;
}

void Button::Shake() {
    shaking.Kill();
    const auto swing = [this](float share) {
        // Three swings; at share 1/12 the sine is 1 and the nudge 6.
        Rectangle().nudge.x = share < 1 ? shakeWidth * std::sin(share * shakeCount * 2 * std::numbers::pi_v<float>) : 0;
    };
    shaking = Tween::Value(*this, 0.f, 1.f, shakeSeconds, swing).SetEase(Ease::Linear).SetUnscaled();
}
