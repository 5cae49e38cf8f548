/*
 * Shows at most one bubble per drawer, taken from a factory when a request needs it and returned
 * to the pool when none is left. Changes to requests or visibility go through Update, which
 * settles the bubble's state. Enabled bubbles count themselves in a room of the current Frame, and
 * IsAnyTooltipVisible reads that count.
 */
#include "ui/effects/UiCustomTooltip.h"

#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "ui/tools/RectTools.h"

namespace UI {
namespace {

struct VisibleTooltips {
    int count = 0;
};

}  // namespace

COMPONENT(UiCustomTooltip)

void UiCustomTooltip::SetData(const UiCustomTooltipData& data) {
    entityView->SetEntity(data.EntityType);
    for (const auto [type, view] : views) view->SetActive(type == data.viewType);
}

void UiCustomTooltip::OnEnabled() {
    ++Frame::Current().Room<VisibleTooltips>().count;
    RectTools::PinToParent(RectTransform::Require(Object()), {0.5f, 1});
}

void UiCustomTooltip::OnDisabled() { --Frame::Current().Room<VisibleTooltips>().count; }

UiCustomTooltipDrawer::UiCustomTooltipDrawer(SceneObject* container) : container(container) {
    if (!container) LogError("The container for the tooltip is not set");
}

bool UiCustomTooltipDrawer::IsAnyTooltipVisible() { return Frame::Current().Room<VisibleTooltips>().count > 0; }

void UiCustomTooltipDrawer::Show(const UiCustomTooltipData& data, Owner responsible) {
    requests.Set(responsible, data);
    Update();
}

void UiCustomTooltipDrawer::Hide(Owner responsible) {
    requests.Remove(responsible);
    Update();
}

void UiCustomTooltipDrawer::SetVisible(bool visible) {
    if (std::exchange(isVisible, visible) != visible) Update();
}

void UiCustomTooltipDrawer::Update() {
    if (requests.Entries().empty() || !container) {
        // The field is emptied along with the return, so the next request fetches a bubble anew.
        if (tooltip) std::exchange(tooltip, {})->RemoveToPool();
        return;
    }
    if (!tooltip) tooltip = App::ResourcesProvider::TooltipFactory->CreateTooltip<UiCustomTooltip>(*container);
    // While invisible the bubble is only switched off and its requests stay, so it can come back
    // with the latest data.
    tooltip->Object().SetActive(isVisible);
    if (isVisible) tooltip->SetData(requests.Composed());
}

}  // namespace UI
