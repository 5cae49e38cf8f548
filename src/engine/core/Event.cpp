#include "engine/core/Event.h"

#include <algorithm>

void Subscription::End() {
    if (EventBase* subscribed = std::exchange(event, {}).Get()) subscribed->Remove(handler);
}

void Subscriptions::operator+=(Subscription subscription) {
    if (subscription.event) subscription.handler->listener = listener;
    all.push_back(std::move(subscription));
}

Subscription EventBase::Add(std::unique_ptr<Handler> handler) {
    if (!listeners) listeners = std::make_unique<Listeners>();
    EventHandler* added = listeners->handlers.emplace_back(std::move(handler)).get();
    return Subscription(this, added);
}

void EventBase::Remove(EventHandler* handler) {
    auto& [handlers, removed, raises] = *listeners;
    const auto place = std::ranges::find(handlers, handler, [](const auto& each) { return each.get(); });
    std::unique_ptr<Handler> leaving = std::move(*place);  // freed last: what it captured may subscribe or unsubscribe
    if (raises) removed.push_back(std::move(leaving));
    else handlers.erase(place);
}

void EventBase::FreeRemoved() {
    std::erase(listeners->handlers, nullptr);
    const auto leaving = std::exchange(listeners->removed, {});
}
