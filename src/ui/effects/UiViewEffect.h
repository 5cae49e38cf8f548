/*
 * Declares the effect feature of a UI element, whose Play methods each fire one named Animator
 * trigger. Its state is split: lock and highlight are read back from other components on the
 * object, while arrow, tooltip drawer and visibility are held here.
 */
#pragma once

#include "engine/data/Symbol.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/effects/UiCustomTooltip.h"
#include "ui/elements/UiElement.h"

namespace UI {

class UiArrow;

// Plays the effects of an element through the Animator and the UiHighlightEffect on its object; both are optional.
class UiViewEffect final : public UiElementFeature, public IUiViewEffect {
public:
    Ref<SceneObject> arrowContainer, tooltipContainer;  // none: its own object
    FIELDS(UiViewEffect, Optional(arrowContainer), Optional(tooltipContainer))

    void PlayAppear() override { Trigger("Appear"); }
    void PlayHide() override { Trigger("Hide"); }
    void PlaySplash() override { Trigger("Splash"); }
    void PlayAttention() override { Trigger("Attention"); }
    void PlayIdle() override { Trigger("Idle"); }

    void ShowTooltip(const UiCustomTooltipData& data, Owner responsible) override;
    void HideTooltip(Owner responsible) override;
    // False before the first ShowTooltip, as no drawer exists until then.
    bool HasTooltip() const override { return tooltipDrawer && tooltipDrawer->IsTooltipVisible(); }

    void ShowArrow(App::ArrowType type) override;
    void HideArrow() override;
    // Tells whether an arrow exists, not whether it can be seen: one switched off by
    // SetVisible(false) still counts.
    bool ArrowPointer() const override { return static_cast<bool>(arrow); }
    void SetArrowPointer(bool shown) override;

    bool Locked() const override;
    void SetLocked(bool locked) override;
    bool Highlighted() const override;
    void SetHighlighted(bool highlighted) override;
    bool Visible() const override { return visible; }
    void SetVisible(bool value) override;

    SceneObject* EffectObject() const override { return &Object(); }

    // A ShowTooltip after this builds a new drawer and reads tooltipContainer again.
    void Dispose() override { tooltipDrawer.reset(); }

private:
    void Trigger(Symbol name) const;

    Ref<UiArrow> arrow;
    std::optional<UiCustomTooltipDrawer> tooltipDrawer;  // from the first request on
    // Starts true, so arrows and tooltips appear without a prior SetVisible.
    bool visible = true;
};

}  // namespace UI
