#pragma once

#include <memory>

#include "economy/payments/Transaction.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"

namespace Orvalib {

// Who takes real money. Every transaction ends in exactly one of SuccessEvent and FailEvent.
class IPaymentHandler {
public:
    using TransactionPtr = std::shared_ptr<Transaction>;

    virtual ~IPaymentHandler() = default;

    virtual Routine Init() = 0;
    bool IsInitialized() const { return isInitialized; }
    bool IsAvailable() const { return isAvailable; }

    // Returns true when the transaction was handed to the store. A failure may be raised inside the call.
    virtual bool StartTransaction(TransactionPtr transaction) = 0;
    // Tells the store that the purchase's goods are on the disk. Until then the store reports it again at every start.
    virtual void Confirm(const std::string&) {}

    Event<const TransactionPtr&> SuccessEvent;
    Event<const TransactionPtr&> FailEvent;  // with its error filled
    Event<> ProductsUpdatedEvent;            // the catalogue has the store's prices
    Event<> PaymentsSuccessfulInitEvent;

protected:
    bool isInitialized = false, isAvailable = false;
};

// For builds without real payments: every purchase succeeds in the next frame.
class DummyPaymentHandler final : public IPaymentHandler {
public:
    explicit DummyPaymentHandler(RoutineHolder& component) : component(component) {}

    Routine Init() override {
        isInitialized = isAvailable = true;
        co_return PaymentsSuccessfulInitEvent.Raise();
    }
    bool StartTransaction(TransactionPtr transaction) override {
        component.StartRoutine(Succeed(std::move(transaction)));
        return true;
    }

private:
    Routine Succeed(TransactionPtr transaction) {
        co_await NextFrame();
        SuccessEvent.Raise(transaction);
    }

    RoutineHolder& component;
};

}  // namespace Orvalib
