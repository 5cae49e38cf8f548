#include "ui/tooltips/DynamicTooltip.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(DynamicLocationTooltip)
COMPONENT(NameAndDescriptionTooltip)

void DynamicLocationTooltip::OnSetData(const TooltipLocation& value) {
    if (value.source) PlaceAt(*value.source);
}

void NameAndDescriptionTooltip::OnSetData(const NameAndDescription& value) {
    if (value.source) PlaceAt(*value.source);
    nameText->SetText(value.name);
    descriptionText->SetText(value.description);
}

}  // namespace UI
