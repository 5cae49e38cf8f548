#pragma once

#include "engine/core/Event.h"

// The sources of badges. Rules may include this file: it knows no widget.
namespace UI {

// Tells a badge what waits for the player: a number of things, or just that something does.
class INotifier {
public:
    virtual int NotificationsCount() const { return 0; }
    virtual bool NotificationAlert() const { return false; }

    Event<> NotificationsUpdateEvent;

protected:
    ~INotifier() = default;
};

// A source whose owner sets its values. Only a change raises the event.
class Notifier final : public INotifier {
public:
    int NotificationsCount() const override { return count; }
    bool NotificationAlert() const override { return alert; }
    void SetCount(int value);
    void SetAlert(bool value);

private:
    int count = 0;
    bool alert = false;
};

// Counts how many of its members have something to tell. A member leaves the list before it is destroyed.
class NotifiersList final : public INotifier {
public:
    void Add(INotifier& notifier, bool updateValue = true);
    void Remove(INotifier& notifier, bool updateValue = true);
    void UpdateValue();

    int NotificationsCount() const override { return currentValue; }

private:
    std::vector<std::pair<INotifier*, Subscription>> list;
    int currentValue = 0;
};

}  // namespace UI
