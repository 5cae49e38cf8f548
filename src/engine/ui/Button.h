#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerRouter.h"

// Sinks in under the finger and does its deed when that lifts. One that is not interactable looks so, and shakes its
// head at a tap; one that is disabled is just a picture. Every part of its look is optional.
class Button : public PointerHandler {
public:
    Ref<Image> image;
    Sprite pressedSprite, disabledSprite;
    Ref<CanvasGroup> face;  // text and icon: lower while pressed, muted while not interactable
    float pressedScale = 0.96f;

    FIELDS(Button, Inherited<PointerHandler>(*this), Optional(image), pressedSprite, disabledSprite, Optional(face),
           pressedScale)

    Event<> ClickEvent;
    Event<> RefusedEvent;  // tapped while not interactable: the moment to tell what is missing

    void OnEnabled() override;
    void OnLateUpdate() override { ShowState(); }
    void OnDisabled() override;
    bool OnPress(const Touch& touch) override;
    void OnHold(const Touch&, bool inside) override { SetPressed(inside && IsInteractable()); }
    void OnRelease(const Touch& touch, bool click) override;

protected:
    virtual void OnClick() {}  // before the event

private:
    void SetPressed(bool value);
    void ShowState();
    void Shake();

    bool pressed = false;
    Vector3 restScale{1};
    Tween scaling, shaking;
};
