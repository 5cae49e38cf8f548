#include "framework/utils/Futures.h"

namespace Orvalib {

Subscription BaseFuture::Then(std::function<void()> callback) {
    if (!callback) return {};
    if (!isDone) return InternalEvent->Subscribe(std::move(callback));
    callback();
    return {};
}

void BaseFuture::Clear() {
    isDone = false;
    InternalEvent = std::make_unique<Event<>>();
}

// It is done before the callbacks run, so that one of them can neither complete it again nor add one that is lost.
void BaseFuture::Invoke() {
    if (std::exchange(isDone, true)) return;
    std::exchange(InternalEvent, std::make_unique<Event<>>())->Raise();
}

CompositeFuture::CompositeFuture(std::vector<IFuture*> futures) : futures(std::move(futures)) { WaitForNext(); }

void CompositeFuture::Clear() {
    current.End();
    futures.clear();
    BaseFuture::Clear();
}

void CompositeFuture::WaitForNext() {
    while (next < futures.size() && (!futures[next] || futures[next]->IsDone())) ++next;
    if (next == futures.size()) return Invoke();
    current = futures[next++]->Then([this] { WaitForNext(); });
}

}  // namespace Orvalib
