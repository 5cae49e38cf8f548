#pragma once

#include "ui/effects/IUiViewEffect.h"
#include "ui/elements/UiElement.h"
#include "ui/hud/HudViewId.h"

namespace UI {

// A button, counter or widget of the HUD. The HudController finds it by its class and switches its object on and off;
// a view that has nothing to show hides a child of its own.
//
//     class MailHudView : public BaseHudView {
//         HudViewId Id() const override { return HudViewId::Mail; }
//         void Subscribe() override { whileEnabled += button->ClickEvent.Subscribe(OpenMail); }
//     };
class BaseHudView : public UiElementFeature {
public:
    virtual HudViewId Id() const { return HudViewId::Common; }
    // Arrows and tooltips go to this. They are hidden while a dialog is open.
    virtual IUiViewEffect& Effect() const { return EffectOf(Object()); }

    bool Visible() const { return Object().IsActive(); }
    void SetVisible(bool visible) { Object().SetActive(visible); }
};

}  // namespace UI
