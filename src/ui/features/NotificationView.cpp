/*
 * Combines notifiers into one badge that is recomputed in full when one of them reports a change.
 * A notifier is not owned, so a reference to its event shows whether it still exists, and that is
 * tested before its pointer is used. Text set by hand stays until the sources next trigger an
 * update.
 */
#include "ui/features/NotificationView.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(NotificationView)

void NotificationView::SetProvider(INotifier* notifier) {
    // Dropping the same notifier first keeps a repeated call from counting it twice.
    std::erase_if(providers, [&](const Provider& each) { return !each.alive || each.notifier == notifier; });
    if (notifier) {
        Event<>& changed = notifier->NotificationsUpdateEvent;
        providers.push_back({notifier, &changed, changed.Subscribe([this] { UpdateState(); })});
    }
    UpdateState();
}

void NotificationView::RemoveProvider(INotifier* notifier) {
    if (std::erase_if(providers, [&](const Provider& each) { return each.notifier == notifier; })) UpdateState();
}

void NotificationView::ClearProviders() {
    providers.clear();
    UpdateState();
}

void NotificationView::Subscribe() {
    if (!setByHand) UpdateState();
}

void NotificationView::UpdateState() {
    bool alert = false;
    int count = 0;
    for (const Provider& provider : providers) {
        if (!provider.alive) continue;
        alert |= provider.notifier->NotificationAlert();
        count += provider.notifier->NotificationsCount();
    }
    if (alert) SetAlert(true);
    else SetCount(count);
    // Show has just raised this flag, so it is lowered afterwards; otherwise Subscribe would skip
    // the next refresh.
    setByHand = false;
}

void NotificationView::SetAlert(bool alert) { Show(alert ? "!" : ""); }

void NotificationView::SetCount(int count) { Show(count > 0 ? std::to_string(count) : ""); }

void NotificationView::Show(std::string_view text) {
    setByHand = true;
    if (label && !text.empty()) label->SetText(text);
    if (highlight) highlight->SetHighlighted(!text.empty());
    content->SetActive(!text.empty());
}

}  // namespace UI
