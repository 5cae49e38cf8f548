/*
 * Fills the small keeper views with stamina, power and name. UiKeeperInfoView shows its content
 * for creatures only and hands the entity on to the stamina and life force views.
 * KeeperInfoTooltip needs no entity and writes the plain numbers of its KeeperInfo.
 */
#include "ui/features/KeeperWidgets.h"

#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "framework/localization/LocalizationManager.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"

using namespace Game;
using Orvalib::Loc;

namespace UI {

COMPONENT(DragonTooltipView)
COMPONENT(UiStaminaView)
COMPONENT(UiKeeperInfoView)
COMPONENT(KeeperInfoTooltip)

void DragonTooltipView::Subscribe() {
    CommonTooltipView::Subscribe();
    tooltipText->SetText(Loc::Str(textUsage == LocUsage::Power ? "hint_box_keeper_power" : "hint_box_keeper_stamina"));
    ShowTip();
}

void UiStaminaView::SetEntity(const GameEntity* entity) {
    const HasStamina* stamina = entity ? entity->Get<HasStamina>() : nullptr;
    // Null switches the object off, and the next entity with stamina switches it on again.
    Object().SetActive(stamina);
    if (!stamina) return;
    const int shown = showAsFullRested ? stamina->currentMax : stamina->current;
    // Loc::Str would allocate its arguments, and the keeper book sets this text while it scrolls.
    const std::array amounts{std::to_string(stamina->current),
                             std::to_string(showAsFullRested ? stamina->currentMax : stamina->maxAmount)};
    // With current 8 and maxAmount 6 the label reads "8" in the spare colour. With
    // showAsFullRested, current 4 and currentMax 8, it gets both numbers, 4 and 8, in that colour
    // too.
    const bool hasSpare = shown > stamina->maxAmount;
    label->SetText(hasSpare && !showAsFullRested ? amounts[0]
                                                 : Loc::inst->GetString(key.id, amounts, nullptr, LogType::Error));
    // Remembered once, before spareColor is first written; otherwise a view reused for another
    // keeper could take the spare colour for the usual one.
    if (!usualColor) usualColor = label->style.color;
    label->style.color = hasSpare ? spareColor : *usualColor;
    if (RectTransform* row = RectTransform::Of(*label->Object().Parent())) row->RebuildLayout();
}

void UiStaminaView::Subscribe() {
    if (!tooltipButton || !tooltipView) return;
    whileEnabled += tooltipButton->ClickEvent.Subscribe([this] {
        tooltipView->ShowTip();
        TooltipSummonedEvent.Raise(*tooltipView);
    });
}

void UiKeeperInfoView::SetEntity(GameEntity* value) {
    const bool isKeeper = value && value->description.category == EntityCategory::Creature;
    content->SetActive(isKeeper);
    if (isKeeper) {
        staminaView->SetEntity(value);
        lifeForceView->SetEntity(value);
    }
    // Raised for null and for things that are no creature as well, so a listener must check what
    // it gets.
    DataUpdateEvent.Raise(value);
}

void KeeperInfoTooltip::OnSetData(const KeeperInfo& keeper) {
    if (keeper.source) PlaceAt(*keeper.source);
    keeperName->SetText(keeper.keeperName);
    stamina->SetText(std::to_string(keeper.stamina));
    power->SetText(std::to_string(keeper.power));
}

}  // namespace UI
