#pragma once

#include <functional>

#include "engine/core/Event.h"

namespace Orvalib {

// An event whose handlers answer whether they reacted, so that it can end with the first who does: the back key goes to
// the topmost dialog and no further. Handlers come and go during a call as they do in an Event.
template <bool newestFirst, class... Args>
class ReactionEvent : public EventBase {
public:
    Subscription Subscribe(std::function<bool(Args...)> react) {
        return Add(std::make_unique<Listener>(std::move(react)));
    }

    // Whether anybody reacted. With `once`, nobody is asked after that.
    bool Invoke(Args... args, bool once) {
        if (!listeners) return false;
        bool reacted = false;
        const auto& handlers = listeners->handlers;
        ++listeners->raises;
        for (std::size_t i = 0, count = handlers.size(); i < count && !(once && reacted); ++i)
            if (Handler* handler = handlers[newestFirst ? count - 1 - i : i].get())
                Guard([&] { reacted |= static_cast<Listener*>(handler)->react(args...); });
        if (--listeners->raises == 0 && !listeners->removed.empty()) FreeRemoved();
        return reacted;
    }

private:
    struct Listener : Handler {
        explicit Listener(std::function<bool(Args...)> react) : react(std::move(react)) {}
        std::function<bool(Args...)> react;
    };
};

template <class... Args>
using LIFOReactionEvent = ReactionEvent<true, Args...>;
template <class... Args>
using FIFOReactionEvent = ReactionEvent<false, Args...>;

}  // namespace Orvalib
