#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Event.h"

// Signals that complete once and call back, also those who ask later. A routine waits for a Completion instead.
namespace Orvalib {

class BaseFuture {
public:
    virtual ~BaseFuture() = default;

    // Calls at once when the future is done, else when it completes. Ending the subscription cancels the callback.
    Subscription Then(std::function<void()> callback);
    bool IsDone() const { return isDone; }
    // Resets the future to not done, without callbacks.
    virtual void Clear();

protected:
    void Invoke();

private:
    std::unique_ptr<Event<>> InternalEvent = std::make_unique<Event<>>();
    bool isDone = false;
};
using IFuture = BaseFuture;

struct Future : BaseFuture {
    void Resolve() { Invoke(); }
};

struct CallbackFuture : BaseFuture {
    void Callback() { Invoke(); }
};

struct SuccessFuture : BaseFuture {
    SuccessFuture() { Invoke(); }
};

// Waits for its futures one after the other, and completes after the last. They must outlive it; null is passed over.
class CompositeFuture : public BaseFuture {
public:
    explicit CompositeFuture(std::vector<IFuture*> futures);
    void Clear() override;

private:
    void WaitForNext();

    std::vector<IFuture*> futures;
    std::size_t next = 0;
    Subscription current;
};

}  // namespace Orvalib
