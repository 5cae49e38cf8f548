/*
 * Switches HUD views on and off by two sources that take turns: the owners' composed filters, and
 * an open dialog, which works through the slides of the on-screen controller. While a dialog
 * decides, filter changes are only stored; when the last dialog has gone, the views slide to what
 * the filters then allow. Filters and arrows set before OnStart are stored too, and applied there.
 */
#include "ui/hud/HudController.h"

#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/hud/HudOnScreenController.h"

using App::ArrowType;

namespace UI {

COMPONENT(HudController)

const std::vector<Ref<BaseHudView>>& HudController::Views() {
    // The search runs once and its result is kept, so a view added later is not found. Inactive
    // objects count, because hidden views are switched off. The loops over `views` rely on OnStart
    // having filled it through here.
    if (views.empty())
        for (BaseHudView* view : Object().GetInTree<BaseHudView>(SceneObject::Inactive::Include)) views.push_back(view);
    return views;
}

void HudController::OnStart() {
    Canvases::Current().LayOutNow();
    RequireComponent(onScreenController).Init(Views());
    // Set before the two updates, which return at once without it, and after Init, because
    // SetOnScreen takes it as the sign that the slides are ready.
    started = true;
    UpdateVisibility(true);
    UpdateArrows();

    untilDestroyed += DialogManager::DialogChangeEvent.Subscribe([this](BaseDialog& dialog) { MakeRoomFor(dialog); });
    untilDestroyed += DialogManager::AllDialogsHiddenEvent.Subscribe([this](BaseDialog& last) {
        SetEffectsVisible(true);
        DisableOnScreenMode(last.changeHUDInstantlyOnExit, !last.changeHUDInstantlyOnExit);
    });
    // A dialog that opened before the subscription sent its event unheard, so the top one is asked
    // for directly.
    if (const BaseDialog* open = App::AppManager::dialogManager->Top()) MakeRoomFor(*open);
}

void HudController::SetFilter(HudViewId filter, Owner responsible) {
    filters.SetFilter(filter, responsible);
    UpdateVisibility(true);
}

void HudController::ClearFilter(Owner responsible) {
    filters.ClearFilter(responsible);
    UpdateVisibility(true);
}

void HudController::UpdateVisibility(bool animated) {
    if (!started || !filtersEnabled) return;
    for (const Ref<BaseHudView>& view : views) {
        const bool visible = IsVisible(view->Id());
        if (view->Visible() == visible) continue;
        view->SetVisible(visible);
        if (visible && animated) view->Effect().PlayAppear();
    }
}

void HudController::ShowArrow(HudViewId filter, Owner responsible, ArrowType arrowType) {
    // An empty mask withdraws the request, so that HasArrows does not count an owner who marks
    // nothing.
    if (filter == HudViewId::None) return RemoveArrow(responsible);
    arrows[responsible] = {filter, arrowType};
    UpdateArrows();
}

void HudController::RemoveArrow(Owner responsible) {
    arrows.Remove(responsible);
    UpdateArrows();
}

void HudController::UpdateArrows() {
    if (!started) return;
    for (const Ref<BaseHudView>& view : views) {
        std::optional<ArrowType> wanted;
        // There is no break: if several owners mark the same view, the last one in the map's order
        // decides the type.
        for (const auto& [owner, each] : arrows)
            if (Includes(each.on, view->Id())) wanted = each.type;
        if (wanted) view->Effect().ShowArrow(*wanted);
        else view->Effect().HideArrow();
    }
}

void HudController::MakeRoomFor(const BaseDialog& dialog) {
    SetEffectsVisible(false);
    SetOnScreen(dialog.HudRequired(), dialog.HudAllowed(), dialog.changeHUDInstantly);
}

void HudController::SetEffectsVisible(bool visible) {
    for (const Ref<BaseHudView>& view : views) view->Effect().SetVisible(visible);
}

void HudController::SetOnScreen(HudViewId required, HudViewId allowed, bool instantly) {
    if (!started || !IsActiveInTree()) return;
    StopRoutine(leaving);
    // Only the change from filters to dialog forces the state, because UpdateVisibility switches
    // views without telling the slides. A further dialog starts from where the slides are.
    if (std::exchange(filtersEnabled, false)) onScreenController->Force(filters.VisibleViewsId());
    // With 2 required, 12 allowed and filters that lack 8, this gives 2 | 4 = 6: coins regardless
    // of the filters, stone because both agree, and no gems.
    onScreenController->Play(required | (filters.VisibleViewsId() & allowed), HudViewId::Any, instantly);
}

void HudController::DisableOnScreenMode(bool instantly, bool appearAnimation) {
    if (!started || !IsActiveInTree()) return;
    // Otherwise the end of an earlier leave could reset the slides under the new dialog.
    StopRoutine(leaving);
    filtersEnabled = true;
    leaving = StartRoutine(LeaveOnScreenMode(instantly, appearAnimation));
}

Routine HudController::LeaveOnScreenMode(bool instantly, bool appearAnimation) {
    co_await onScreenController->PlayReset(filters.VisibleViewsId(), instantly);
    // Reads the filters again, since they may have changed during the slides.
    UpdateVisibility(appearAnimation);
}

void HudController::ForeachElement(HudViewId filter, const std::function<void(BaseHudView&)>& handler) {
    for (const Ref<BaseHudView>& view : Views())
        if (Includes(filter, view->Id())) handler(*view);
}

std::vector<BaseHudView*> HudController::GetHudViews(HudViewId id) {
    std::vector<BaseHudView*> found;
    // Equality, not Includes: the mask 30 finds no counter whose id is 2.
    for (const Ref<BaseHudView>& view : Views())
        if (view->Id() == id) found.push_back(view.Get());
    return found;
}

std::vector<IUiViewEffect*> HudController::GetViewEffects(HudViewId id) {
    std::vector<IUiViewEffect*> effects;
    for (const BaseHudView* view : GetHudViews(id)) effects.push_back(&view->Effect());
    return effects;
}

CurrencyStorageView* HudController::GetStorageView(HudViewId id) {
    const auto found = GetHudViews(id);
    return found.empty() ? nullptr : dynamic_cast<CurrencyStorageView*>(found.front());
}

SlideVisibilityBehavior* HudController::GetBehaviour(HudViewId id) {
    const auto found = GetHudViews(id);
    return found.empty() || !started ? nullptr : onScreenController->GetBehavior(*found.front());
}

}  // namespace UI
