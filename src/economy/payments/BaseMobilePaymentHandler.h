#pragma once

#include "economy/payments/PaymentHandler.h"
#include "economy/payments/ProductsContainer.h"

namespace Orvalib {

class BackendServer;

// Sells through the device's store, one purchase at a time. A store that did not start is tried again when the player
// wants to buy, and when the connection comes back.
class BaseMobilePaymentHandler final : public IPaymentHandler {
public:
    // Seconds that a purchase waits for the store, or for the connection.
    static constexpr double FORCE_INITIALIZATION_TIME_OUT = 7;
    static constexpr double ON_LOADING_INITIALIZATION_TIME_OUT = 15;  // engine seconds that the loading screen does

    BaseMobilePaymentHandler(RoutineHolder& component, App::ProductsContainer products, BackendServer& backendServer,
                             const OrderedSet<std::string>& deliveredIds);

    Routine Init() override;
    bool StartTransaction(TransactionPtr transaction) override;
    void Confirm(const std::string& transactionId) override { store.ConfirmPendingPurchase(transactionId); }
    void RestorePurchases();

    // Whether the store has reported purchases that this run did not start.
    bool HasSuspendedCompletedTransactions() const { return !suspendedCompletedTransactions.IsEmpty(); }
    std::vector<TransactionPtr> GetLastSuspendedCompletedTransactions() const;
    TransactionPtr GetLastSuspendedCompletedTransaction() const;
    void SolveSuspendedPurchase(std::string_view storeId) { suspendedCompletedTransactions.Remove(storeId); }

private:
    Routine StoreInitialize();
    Routine InterruptForcedStart();
    Routine StartOnceOnline(TransactionPtr transaction);
    bool EndForcedStart();

    void OnInitialized();
    void OnInitializeFailed(InitializationFailureReason reason, const std::string& message);
    void ProcessPurchase(const StorePurchase& purchase);
    void OnPurchaseFailed(PurchaseFailureReason reason);
    void DoFail(std::int64_t errorCode);
    void DoFail(TransactionPtr transaction);

    RoutineHolder& component;
    const App::ProductsContainer productsContainer;
    BackendServer& backendServer;
    const OrderedSet<std::string>& deliveredIds;  // of all purchases whose goods the player has
    Store& store = Store::Current();
    StoreConfiguration builder;

    TransactionPtr currentTransaction;
    OrderedSet<std::string> reportedIds;  // of this run's purchases
    OrderedMap<std::string, TransactionPtr> suspendedCompletedTransactions;
    bool awaitStoreInitialization = false;
    RoutineRef initializationInterrupter;  // runs while the current transaction waits for the store to start
    Subscriptions subscriptions;
};

}  // namespace Orvalib
