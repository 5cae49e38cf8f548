/*
 * Routes effect requests for a scene object: triggers and the lock go to its Animator,
 * highlighting to its UiHighlightEffect, while the tooltip drawer and the arrow are made here on
 * demand. EffectOf gives callers something to talk to even when the object has no such component.
 * The visible flag is kept here and applied to tooltip and arrow both when it changes and when
 * they are shown.
 */
#include "ui/effects/UiViewEffect.h"

#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "ui/effects/UiArrow.h"
#include "ui/features/Highlights.h"

namespace UI {
namespace {

// Shows nothing, but remembers the flags so that a caller reads back what it set.
class UiViewEffectDummy final : public IUiViewEffect {
public:
    bool ArrowPointer() const override { return arrowPointer; }
    void SetArrowPointer(bool value) override { arrowPointer = value; }
    bool Locked() const override { return locked; }
    void SetLocked(bool value) override { locked = value; }
    bool Highlighted() const override { return highlighted; }
    void SetHighlighted(bool value) override { highlighted = value; }
    bool Visible() const override { return visible; }
    void SetVisible(bool value) override { visible = value; }

private:
    bool arrowPointer = false, locked = false, highlighted = false, visible = false;
};

}  // namespace

COMPONENT(UiViewEffect)

IUiViewEffect& EffectOf(const SceneObject& object) {
    if (UiViewEffect* effect = object.Get<UiViewEffect>()) return *effect;
    return Frame::Current().Room<UiViewEffectDummy>();
}

void UiViewEffect::Trigger(Symbol name) const {
    // A trigger for an inactive object is dropped, not kept for later.
    if (Animator* animator = Object().Get<Animator>(); animator && IsActiveInTree()) animator->SetTrigger(name);
}

void UiViewEffect::ShowTooltip(const UiCustomTooltipData& data, Owner responsible) {
    // The container is chosen once, with the first tooltip; a later change of tooltipContainer
    // does not move an existing drawer.
    if (!tooltipDrawer) tooltipDrawer.emplace(tooltipContainer ? tooltipContainer.Get() : &Object());
    // SetVisible cannot reach a drawer that does not exist yet, so the flag is applied here.
    tooltipDrawer->SetVisible(visible);
    tooltipDrawer->Show(data, responsible);
    TooltipChangeEvent.Raise();
}

void UiViewEffect::HideTooltip(Owner responsible) {
    if (tooltipDrawer) tooltipDrawer->Hide(responsible);
    TooltipChangeEvent.Raise();
}

void UiViewEffect::ShowArrow(App::ArrowType type) {
    // An arrow that is already there stays, even if another type is asked for; call HideArrow
    // first to change it.
    if (arrow) return;
    arrow = App::ResourcesProvider::UiArrowFactory->Create<UiArrow>(arrowContainer ? *arrowContainer : Object(), type);
    arrow->Object().SetActive(visible);
}

void UiViewEffect::HideArrow() {
    // The member is emptied first, so ArrowPointer() is already false while the arrow goes back to
    // its pool.
    if (UiArrow* shown = std::exchange(arrow, {}).Get()) shown->RemoveToPool();
}

void UiViewEffect::SetArrowPointer(bool shown) {
    // Only a real change raises ArrowChangeEvent; direct calls of ShowArrow and HideArrow raise
    // none.
    if (shown == ArrowPointer()) return;
    if (shown) ShowArrow(App::ArrowType::HudArrow);
    else HideArrow();
    ArrowChangeEvent.Raise();
}

bool UiViewEffect::Locked() const {
    const Animator* animator = Object().Get<Animator>();
    // The Animator's parameter is the only store of the lock: without an Animator this is false,
    // whatever was set.
    return animator && animator->GetBool("Locked");
}

void UiViewEffect::SetLocked(bool locked) {
    if (Animator* animator = Object().Get<Animator>()) animator->SetBool("Locked", locked);
}

bool UiViewEffect::Highlighted() const {
    const UiHighlightEffect* highlight = Object().Get<UiHighlightEffect>();
    return highlight && highlight->Highlighted();
}

void UiViewEffect::SetHighlighted(bool highlighted) {
    if (UiHighlightEffect* highlight = Object().Get<UiHighlightEffect>()) highlight->SetHighlighted(highlighted);
}

void UiViewEffect::SetVisible(bool value) {
    visible = value;
    if (tooltipDrawer) tooltipDrawer->SetVisible(visible);
    if (arrow) arrow->Object().SetActive(visible);
}

}  // namespace UI
