#include "economy/chests/TimeChestDeposit.h"

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "framework/utils/TimeTools.h"

namespace App {

Game::EntityType TimeChestDeposit::ChestType() const { return TimeChestManager::GetTimeChestType(tier, level); }

TimeChestState TimeChestDeposit::State() const {
    if (opened) return TimeChestState::Opened;
    if (unlocked) return TimeChestState::Unlocked;
    return unlockTimestamp.IsSet() ? TimeChestState::Unlocking : TimeChestState::Locked;
}

std::int64_t TimeChestDeposit::TimeToUnlock() const { return AppManager::timeChests->GetUnlockTime(*this); }

std::int64_t TimeChestDeposit::TimeLeft() const {
    return unlockTimestamp.value <= 0 ? TimeToUnlock() : unlockTimestamp - Orvalib::TimeTools::Now();
}

float TimeChestDeposit::TimeProgress() const {
    const std::int64_t whole = TimeToUnlock();
    return whole > 0 ? 1 - static_cast<float>(TimeLeft()) / static_cast<float>(whole) : 0;
}

Price TimeChestDeposit::ForceOpenPrice() const { return AppManager::timeChests->GetTimePrice(TimeLeft()); }

}  // namespace App
