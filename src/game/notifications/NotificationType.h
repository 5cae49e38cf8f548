#pragma once

#include <optional>
#include <span>

#include "engine/data/Types.h"

namespace App {

// Why the player is called back. Each has a row in content/tables/notifications.yaml.
ENUM(NotificationType, Unknown, AllKeepersWokeUp, TimeChestAvailable, DailyRewardAvailable, DailyRewardSpecial,
     DailyRewardFinal, LongTimeNoSee, LevelEnergyRestored, BattlePassSoon, BattlePassStart, BattlePassEnd, LocationSoon,
     LocationStart, LocationEnd)

// Which notification belongs to a phase of a live event.
namespace NotificationTypesProvider {

inline constexpr NotificationType battlePassNotifications[] = {
    NotificationType::BattlePassSoon, NotificationType::BattlePassStart, NotificationType::BattlePassEnd};
inline constexpr NotificationType eventLocationNotifications[] = {
    NotificationType::LocationSoon, NotificationType::LocationStart, NotificationType::LocationEnd};

// Which modules support an event.
struct EventKinds {
    bool battlePass = false;
    bool location = false;
};

// The ending is "Soon", "Start" or "End"; one that no type has throws. An event of neither kind has no notifications.
std::optional<NotificationType> GetNotificationsForSystems(std::string_view eventId, EventKinds kinds,
                                                           std::string_view notificationTypeEnding);
bool Filter(NotificationType type, std::string_view endingWord);

}  // namespace NotificationTypesProvider

}  // namespace App
