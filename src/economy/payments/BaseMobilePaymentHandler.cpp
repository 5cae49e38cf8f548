#include "economy/payments/BaseMobilePaymentHandler.h"

#include "economy/payments/TransactionStatusHandler.h"
#include "framework/GameConfig.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/EnumTools.h"

namespace Orvalib {

BaseMobilePaymentHandler::BaseMobilePaymentHandler(RoutineHolder& component, App::ProductsContainer products,
                                                   BackendServer& backendServer,
                                                   const OrderedSet<std::string>& deliveredIds)
    : component(component),
      productsContainer(std::move(products)),
      backendServer(backendServer),
      deliveredIds(deliveredIds) {
    subscriptions += store.InitializedEvent.Subscribe([this] { OnInitialized(); });
    subscriptions += store.InitializeFailedEvent.Subscribe(
        [this](auto reason, const std::string& message) { OnInitializeFailed(reason, message); });
    subscriptions += store.PurchaseEvent.Subscribe([this](const auto& purchase) { ProcessPurchase(purchase); });
    subscriptions += store.PurchaseFailedEvent.Subscribe([this](auto reason) { OnPurchaseFailed(reason); });
}

Routine BaseMobilePaymentHandler::Init() {
    builder = productsContainer.FillBuilderProducts();
    subscriptions += backendServer.ConnectionStatus.Subscribe([this](bool isOnline) {
        if (isOnline && !isAvailable) component.StartRoutine(StoreInitialize());
    });
    co_await StoreInitialize();
    isInitialized = true;
    co_await NextFrame();
}

// It only waits and logs: the store may still answer later.
Routine BaseMobilePaymentHandler::StoreInitialize() {
    awaitStoreInitialization = true;
    store.Initialize(builder);
    for (double left = ON_LOADING_INITIALIZATION_TIME_OUT; backendServer.IsOnline() && awaitStoreInitialization;) {
        left -= clocks.engineDelta;
        if (left <= 0)
            co_return LogError("The store's purchasing service has not been initialized after {} seconds",
                               ON_LOADING_INITIALIZATION_TIME_OUT);
        co_await NextFrame();
    }
}

Routine BaseMobilePaymentHandler::InterruptForcedStart() {
    co_await RealSeconds(FORCE_INITIALIZATION_TIME_OUT);
    initializationInterrupter = {};
    DoFail(MarketErrorTypes::UnavailableConnection);
}

// The game may count as offline for long after the connection has come back, so it looks before it refuses a purchase.
Routine BaseMobilePaymentHandler::StartOnceOnline(TransactionPtr transaction) {
    constexpr double patience = FORCE_INITIALIZATION_TIME_OUT;
    co_await backendServer.connectionChecker->CheckConnection(patience, patience);
    if (currentTransaction != transaction) co_return;  // the store has reported it as bought already
    if (!backendServer.IsOnline()) co_return DoFail(MarketErrorTypes::UnavailableConnection);
    currentTransaction = {};
    StartTransaction(std::move(transaction));
}

// Whether a purchase was waiting for the store's answer.
bool BaseMobilePaymentHandler::EndForcedStart() {
    awaitStoreInitialization = false;
    if (!initializationInterrupter) return false;
    component.StopRoutine(std::exchange(initializationInterrupter, {}));
    return true;
}

void BaseMobilePaymentHandler::OnInitialized() {
    const bool purchaseWaits = EndForcedStart();
    LogInfo("Payment system init: True");
    productsContainer.UpdateProducts(store);
    isAvailable = true;
    ProductsUpdatedEvent.Raise();
    if (purchaseWaits) StartTransaction(std::exchange(currentTransaction, {}));
    PaymentsSuccessfulInitEvent.Raise();
    RestorePurchases();
}

void BaseMobilePaymentHandler::OnInitializeFailed(InitializationFailureReason reason, const std::string& message) {
    LogError("Payments initialization fail: {}{}", EnumTools::NameOf(reason),
             message.empty() ? "" : ", message: " + message);
    isAvailable = false;
    if (EndForcedStart()) DoFail(MarketErrorTypes::StoreNotInitialized);
}

void BaseMobilePaymentHandler::RestorePurchases() {
    if (!isAvailable) return LogInfo("RestorePurchases FAIL. Not initialized.");
    const BuildTarget target = GameConfig::buildConfig.target;
    if (target != BuildTarget::ios)
        return LogInfo("RestorePurchases FAIL. Not supported on this platform. Current = {}",
                       target == BuildTarget::android ? "Android" : "Windows");
    LogInfo("RestorePurchases started ...");
    store.RestoreTransactions([](bool success) {
        LogInfo("RestorePurchases continuing: {}. If no further messages, no purchases available to restore.",
                success ? "True" : "False");
    });
}

bool BaseMobilePaymentHandler::StartTransaction(TransactionPtr transaction) {
    if (currentTransaction) {
        TransactionStatusHandler::HandleFail(*transaction, PurchaseFailureReason::ExistingPurchasePending);
        DoFail(transaction);
        return false;
    }
    currentTransaction = transaction;
    const StoreProduct* product = store.WithId(transaction->productGameId);
    if (!isAvailable) {
        initializationInterrupter = component.StartRoutine(InterruptForcedStart());
        component.StartRoutine(StoreInitialize());
    } else if (!backendServer.IsOnline()) {
        component.StartRoutine(StartOnceOnline(std::move(transaction)));
    } else if (!product || !product->availableToPurchase) {
        DoFail(MarketErrorTypes::UnavailableProduct);
    } else {
        store.InitiatePurchase(*product);
        return true;
    }
    return false;
}

// A purchase that this run did not start leaves the one in flight alone, which still gets its own answer.
void BaseMobilePaymentHandler::ProcessPurchase(const StorePurchase& purchase) {
    const std::string& id = purchase.storeSpecificId;
    LogInfo("Processing {}", id);
    if (reportedIds.Contains(purchase.transactionId)) return;
    if (deliveredIds.Contains(purchase.transactionId)) return Confirm(purchase.transactionId);

    TransactionPtr transaction;
    if (currentTransaction && currentTransaction->productStoreId == id) {
        transaction = std::exchange(currentTransaction, {});
    } else if (const App::MarketProduct* product = productsContainer.GetProduct(id)) {
        transaction = product->CreateTransaction();
        if (!suspendedCompletedTransactions.Contains(id)) suspendedCompletedTransactions[id] = transaction;
        LogInfo("Not pending {}", id);
    } else {
        return LogInfo("Pending {}", id);
    }
    reportedIds.Add(purchase.transactionId);
    transaction->transactionId = purchase.transactionId;
    transaction->receipt = purchase.receipt;
    if (store.WithId(transaction->productGameId)) return SuccessEvent.Raise(transaction);
    TransactionStatusHandler::HandleFail(*transaction, MarketErrorTypes::UnknownPurchase);
    DoFail(transaction);
}

void BaseMobilePaymentHandler::OnPurchaseFailed(PurchaseFailureReason reason) {
    if (!currentTransaction) return LogWarning("The store reports a failure, but nothing is being bought");
    TransactionStatusHandler::HandleFail(*currentTransaction, reason);
    DoFail(std::exchange(currentTransaction, {}));
}

void BaseMobilePaymentHandler::DoFail(std::int64_t errorCode) {
    TransactionStatusHandler::HandleFail(*currentTransaction, errorCode);
    DoFail(std::exchange(currentTransaction, {}));
}

void BaseMobilePaymentHandler::DoFail(TransactionPtr transaction) {
    component.StartRoutine(backendServer.ForceCheckConnection());
    FailEvent.Raise(transaction);
}

std::vector<IPaymentHandler::TransactionPtr> BaseMobilePaymentHandler::GetLastSuspendedCompletedTransactions() const {
    std::vector<TransactionPtr> all;
    for (const auto [id, transaction] : suspendedCompletedTransactions) all.push_back(transaction);
    return all;
}

IPaymentHandler::TransactionPtr BaseMobilePaymentHandler::GetLastSuspendedCompletedTransaction() const {
    return HasSuspendedCompletedTransactions() ? GetLastSuspendedCompletedTransactions().back() : nullptr;
}

}  // namespace Orvalib
