#include "game/land/HealItemController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/land/HealPowerController.h"
#include "game/touch/ConfirmationController.h"

namespace Game {

WORLD_CONTROLLER(HealItemController)

void HealItemController::UpdateProperties(HealSource& item, const EntityDescription& description) {
    item.healAmount = description.healSource;
}

bool HealItemController::OnMessage(const Message& message, GameEntity& entity) {
    const HealSource* item = GetItem(entity);
    if (message != EntityMessage::click || !item || !IsAvailable(*item)) return false;
    const auto apply = [this](GameEntity& dew) {
        if (manager->Allows(EntityUse::Absorb, dew)) ApplyMedicine(dew);
    };
    const bool isForNothing = !manager->healPowerController->IsMoreHealNeeded();
    manager->Get<ConfirmationController>()->RequestConfirmation(entity, apply, isForNothing);
    return true;
}

void HealItemController::ApplyMedicine(GameEntity& entity) {
    HealSource* item = GetItem(entity);
    if (!item) return;
    entity.RemoveWithAnimation();
    manager->healPowerController->SpawnHealPowers(item->healAmount, entity.GetCell());
    App::PVAnalyticsEvent(
        App::AEvent::extraction,
        {{"reason", "userHarvest"}, {"item", entity}, {"healPower", item->healAmount}, {"orb", false}})
        .Send();
    ItemTapEvent.Raise(*item);
}

}  // namespace Game
