/*
 * Writes life force into labels, for a single entity and as the total against a required amount.
 * The entity's view is filled from outside through SetEntity and does not follow later changes of
 * the force. The required text reads both numbers afresh on each update, and stays as it was while
 * there is no data or no controller.
 */
#include "ui/features/LifeForceViews.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/RectTransform.h"
#include "framework/localization/Loc.h"
#include "framework/utils/OStringUtils.h"
#include "game/land/LifeForceController.h"

using namespace Game;
using namespace Orvalib;

namespace UI {
namespace {

LifeForceController* LifeForce() {
    return GameManager::current ? GameManager::current->Get<LifeForceController>() : nullptr;
}

}  // namespace

COMPONENT(UiLifeForceView)

void UiLifeForceView::SetEntity(const GameEntity* entity) {
    const LifeForceSource* source = entity ? entity->Get<LifeForceSource>() : nullptr;
    Object().SetActive(source);
    if (!source) return;
    label->SetText(std::to_string(source->force));
    const SceneObject* row = label->Object().Parent();
    if (RectTransform* rect = row ? row->Get<RectTransform>() : nullptr) rect->RebuildLayout();
}

void UiLifeForceView::OnEnabled() {
    if (!tooltipButton) return;
    whileEnabled += tooltipButton->ClickEvent.Subscribe([this] {
        if (!tooltipView) return;
        // The tip is shown first, so a listener to the event receives a tooltip that has already
        // been told to appear.
        tooltipView->ShowTip();
        TooltipSummonedEvent.Raise(*tooltipView);
    });
}

void RequiredLifeForceText::OnEnabled() {
    if (autoUpdate && LifeForce()) whileEnabled += LifeForce()->UpdateEvent.Subscribe([this] { UpdateView(); });
    whileEnabled += Loc::LangChangeEvent().Subscribe([this] { UpdateView(); });
    UpdateView();
}

void RequiredLifeForceText::UpdateView() const {
    if (!HasData() || !LifeForce()) return;
    const int total = LifeForce()->TotalForce(), required = GetRequiredLifeForce();
    // The total goes first in both forms, so 13 of 20 passes 13 and then 20.
    label->SetText(customFormat.empty() ? Loc::Str(GenerateLocKey(locKey), total, required)
                                        : OStringUtils::Substitute(customFormat, total, required));
}

}  // namespace UI
