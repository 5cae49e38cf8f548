#pragma once

#include <utility>

#include "engine/core/Log.h"
#include "engine/core/Ref.h"

class EventBase;

struct EventHandler {
    virtual ~EventHandler() = default;
    const ErrorSource* listener = nullptr;
};

// Keeps a handler subscribed for as long as it lives. The event may go first.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    Subscription(EventBase* event, EventHandler* handler) : event(event), handler(handler) {}
    Subscription(Subscription&& other) noexcept : event(std::exchange(other.event, {})), handler(other.handler) {}
    Subscription& operator=(Subscription other) noexcept {
        std::swap(event, other.event);
        std::swap(handler, other.handler);
        return *this;
    }
    ~Subscription() { End(); }

    void End();

private:
    friend class Subscriptions;

    Ref<EventBase> event;
    EventHandler* handler = nullptr;
};

// All that one listener has subscribed to:  subscriptions += chest.OpenedEvent.Subscribe([this] { Cheer(); });
class Subscriptions {
public:
    Subscriptions() = default;
    // The listener is named in the log when one of its handlers throws.
    explicit Subscriptions(const ErrorSource* listener) : listener(listener) {}

    void operator+=(Subscription subscription);
    void Clear() { std::exchange(all, {}); }
    bool IsEmpty() const { return all.empty(); }

private:
    const ErrorSource* listener = nullptr;
    std::vector<Subscription> all;
};

class EventBase : public Referable {
public:
    bool HasHandlers() const { return listeners && listeners->handlers.size() > listeners->removed.size(); }

protected:
    using Handler = EventHandler;

    struct Listeners {
        std::vector<std::unique_ptr<Handler>> handlers;  // none where one left during a raise
        std::vector<std::unique_ptr<Handler>> removed;   // during a raise; one of them may be running
        int raises = 0;
    };

    Subscription Add(std::unique_ptr<Handler> handler);
    void FreeRemoved();

    // Made for the first handler. Each entity and each of its saved components has events, and few are ever heard.
    std::unique_ptr<Listeners> listeners;

private:
    friend class Subscription;
    void Remove(EventHandler* handler);
};

// Tells everyone who subscribed, inside the call and in the order in which they subscribed. Handlers may subscribe,
// unsubscribe and raise again: who is added during a raise waits for the next one, who is removed is not called any
// more.
template <class... Args>
class Event : public EventBase {
public:
    template <class Callback>
    Subscription Subscribe(Callback callback) {
        return Add(std::make_unique<HandlerOf<Callback>>(std::move(callback)));
    }

    void Raise(Args... args) {
        if (!listeners) return;
        const auto& handlers = listeners->handlers;
        ++listeners->raises;
        for (std::size_t i = 0, count = handlers.size(); i < count; ++i)
            if (handlers[i]) Guard([&] { static_cast<Callable&>(*handlers[i]).Call(args...); }, handlers[i]->listener);
        if (--listeners->raises == 0 && !listeners->removed.empty()) FreeRemoved();
    }

private:
    struct Callable : Handler {
        virtual void Call(Args&... args) = 0;
    };

    template <class Callback>
    struct HandlerOf final : Callable {
        explicit HandlerOf(Callback callback) : callback(std::move(callback)) {}
        void Call(Args&... args) override { callback(args...); }
        Callback callback;
    };
};
