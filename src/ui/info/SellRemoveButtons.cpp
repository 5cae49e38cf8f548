#include "ui/info/SellRemoveButtons.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Layout.h"
#include "game/data/EntityDescription.h"
#include "game/land/money/EntitySaleController.h"

using namespace Game;

namespace UI {

COMPONENT(SellRemoveButtons)
COMPONENT(SellButton)

static constexpr double secondsToConfirm = 3;

void SellRemoveButtons::Subscribe() {
    whileEnabled += buttonSell->ClickEvent.Subscribe([this] { Ask(ConfirmationMode::Sell); });
    whileEnabled += buttonRemove->ClickEvent.Subscribe([this] { Ask(ConfirmationMode::Remove); });
    whileEnabled += buttonConfirmation->ClickEvent.Subscribe([this] { Confirm(); });
}

void SellRemoveButtons::SetEntity(GameEntity* value) {
    entity = value;
    UpdateButtons();
}

void SellRemoveButtons::SetAvailable(bool value) {
    available = value;
    UpdateButtons();
}

void SellRemoveButtons::UpdateButtons() {
    HideConfirmPopup();
    const Sellable* sellable = entity && available ? entity->Get<Sellable>() : nullptr;
    const bool offered = sellable && GameManager::current->Get<EntitySaleController>()->IsOffered(*entity);
    const bool sells = offered && !OnlyRemove && !sellable->price.IsZero();
    buttonSell->Object().SetActive(sells);
    buttonRemove->Object().SetActive(offered && !sells);
    if (sells) price->SetPrice(sellable->price);
    Object().Get<LayoutElement>()->ignoreLayout = !offered;
}

void SellRemoveButtons::Ask(ConfirmationMode mode) {
    if (!entity) return;
    confirmationMode = mode;
    confirmationPopup->SetActive(true);
    StopRoutine(hiding);
    hiding = StartRoutine(HideLater());
}

Routine SellRemoveButtons::HideLater() {
    co_await Seconds(secondsToConfirm);
    HideConfirmPopup();
    NotConfirmedEvent.Raise();
}

void SellRemoveButtons::HideConfirmPopup() {
    confirmationMode = ConfirmationMode::None;
    if (confirmationPopup) confirmationPopup->SetActive(false);
    StopRoutine(hiding);
}

void SellRemoveButtons::Confirm() {
    const ConfirmationMode mode = confirmationMode;
    HideConfirmPopup();
    if (!entity || entity->destroyed) return;
    if (mode == ConfirmationMode::Sell) SellEvent.Raise(*entity);
    if (mode == ConfirmationMode::Remove) RemoveEvent.Raise(*entity);
}

}  // namespace UI
