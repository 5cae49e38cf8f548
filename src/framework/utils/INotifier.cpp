/*
 * Raises the update event of badge sources when their values change. A list subscribes to its
 * members and recounts on their events; being a source itself, it can be a member of another list.
 */
#include "framework/utils/INotifier.h"

#include <algorithm>

namespace UI {

void Notifier::SetCount(int value) {
    // The new value is stored first, so listeners already read it.
    if (std::exchange(count, value) != value) NotificationsUpdateEvent.Raise();
}

void Notifier::SetAlert(bool value) {
    if (std::exchange(alert, value) != value) NotificationsUpdateEvent.Raise();
}

void NotifiersList::Add(INotifier& notifier, bool updateValue) {
    // A second entry would count the same member twice.
    if (std::ranges::any_of(list, [&](const auto& member) { return member.first == &notifier; })) return;
    list.emplace_back(&notifier, notifier.NotificationsUpdateEvent.Subscribe([this] { UpdateValue(); }));
    if (updateValue) UpdateValue();
}

void NotifiersList::Remove(INotifier& notifier, bool updateValue) {
    if (std::erase_if(list, [&](const auto& member) { return member.first == &notifier; }) && updateValue)
        UpdateValue();
}

void NotifiersList::UpdateValue() {
    // A member counts once, however high its number: counts of 5 and 0 and a bare alert make 2.
    const int count = std::ranges::count_if(list, [](const auto& member) {
        return member.first->NotificationAlert() || member.first->NotificationsCount() > 0;
    });
    if (std::exchange(currentValue, count) != count) NotificationsUpdateEvent.Raise();
}

}  // namespace UI
