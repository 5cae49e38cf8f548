#include "economy/chests/TimeChestProducts.h"

#include "analytics/AnalyticsValue.h"
#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "game/notifications/NotificationManager.h"

using Orvalib::OAEventParameters;

namespace App {

bool TimeChestReward::IsAvailable() const { return AppManager::timeChests->NewDepositsAvailable(); }

OAEventParameters TimeChestReward::GetDescription() const { return {{"chestType", entity}}; }

void TimeChestReward::Give() { AppManager::timeChests->AddDeposit(deposit); }

void TimeChestReward::TakeBack() { AppManager::timeChests->RemoveDeposit(deposit); }

TimeChestInstantReward::TimeChestInstantReward(SharedDeposit chest, std::string_view idBase)
    : Reward(chest->ChestType(), idBase), deposit(std::move(chest)) {
    SetPrice(deposit->ForceOpenPrice());
}

OAEventParameters TimeChestInstantReward::GetDescription() const { return {{"chestType", entity}}; }

void TimeChestUnlockProduct::Apply() {
    deposit->paid = true;
    AppManager::timeChests->MarkDirty(*deposit);
    AppManager::notificationManager->CancelNotificationsGroup(NotificationType::TimeChestAvailable);
}

OAEventParameters TimeChestUnlockProduct::GetDescription() const {
    return {{"timeChest", deposit->ChestType()}, {"timeLeft", deposit->TimeLeft()}};
}

}  // namespace App
