#include "game/notifications/NotificationType.h"

#include "engine/core/Log.h"
#include "framework/utils/EnumTools.h"

namespace App::NotificationTypesProvider {

std::optional<NotificationType> GetNotificationsForSystems(std::string_view eventId, EventKinds kinds,
                                                           std::string_view notificationTypeEnding) {
    if (!kinds.battlePass && !kinds.location) {
        LogInfo("There was no event with {} id in map", eventId);
        return {};
    }
    for (const NotificationType type : kinds.location ? eventLocationNotifications : battlePassNotifications)
        if (Filter(type, notificationTypeEnding)) return type;
    throw std::invalid_argument(fmt::format("Notification with {} ending wasn't found", notificationTypeEnding));
}

bool Filter(NotificationType type, std::string_view endingWord) {
    return Orvalib::EnumTools::NameOf(type).ends_with(endingWord);
}

}  // namespace App::NotificationTypesProvider
