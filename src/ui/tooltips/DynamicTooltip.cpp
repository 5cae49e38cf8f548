#include "ui/tooltips/DynamicTooltip.h"

#include "app/localization/PVLoc.h"
#include "engine/core/ComponentClass.h"
#include "ui/tooltips/TooltipSwitcher.h"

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

void NameAndDescriptionTooltip::Explain(Game::EntityType thing, SceneObject& source) {
    Ref(Object().Get<CommonTooltipView>())->ShowTip();
    SetData({&source, App::PVLoc::EntityName(thing.ToString()), App::PVLoc::EntityDesc(thing.ToString())});
}

}  // namespace UI
