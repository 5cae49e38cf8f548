/*
 * Waits for the store's answer to one product, then raises its events and reports the outcome to
 * analytics. Both public handlers go through Finish, which decides whether the answer belongs here
 * and closes the process. The two report functions at the end need no such process and also serve
 * InAppPurchaseController.
 */
#include "economy/purchases/InAppPurchaseProcess.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/Frame.h"

using Orvalib::Transaction;

namespace App {
namespace {

struct ProcessNumbers {
    std::int64_t last = 0;
};

}  // namespace

// The counter is raised before it is read, so the first UID is 1. The product is held by address
// and not owned: it must outlive this object, or Dispose must be called first.
InAppPurchaseProcess::InAppPurchaseProcess(const MarketProduct& product, PurchaseContext context)
    : UID(++Frame::Current().Room<ProcessNumbers>().last), product(&product), context(std::move(context)) {}

void InAppPurchaseProcess::OnPurchaseDone(const Transaction& transaction) {
    const MarketProduct* bought = Finish(transaction, "On purchase not valid");
    if (!bought) return;
    ReportTransactionComplete(transaction, *bought, context);
    SuccessEvent.Raise(*this);
}

void InAppPurchaseProcess::OnPurchaseError(const Transaction& transaction) {
    if (!Finish(transaction, "On purchase failed error")) return;
    ReportTransactionFailed(transaction, context);
    FailedEvent.Raise(*this, transaction);
}

// Gives the product if the transaction is its own and the catalogue has it.
const MarketProduct* InAppPurchaseProcess::Finish(const Transaction& transaction, std::string_view errorIfUnknown) {
    // The product is null after the first answer or after Dispose, and then everything is ignored.
    // A transaction for another product leaves it set, so the process goes on waiting.
    if (!product || product->Id() != transaction.productGameId) return nullptr;
    // Cleared before the event, so a listener that calls back into this process finds it already
    // closed.
    const MarketProduct* own = std::exchange(product, nullptr);
    FinishedEvent.Raise();
    // Checked after FinishedEvent: a product missing from the catalogue still ends the wait, but
    // brings neither a report nor a success or failure event.
    if (AppManager::purchaseManager->TryGetProduct(own->Id())) return own;
    LogError("Unknown transaction: {}", own->Id());
    LogError("{}", errorIfUnknown);
    return nullptr;
}

// The context's timePassed is sent as "decisionTime" here, but as "timePassed" in the failure
// event. The duration runs from the transaction's timestamp to the moment of this call.
void ReportTransactionComplete(const Transaction& transaction, const MarketProduct& product,
                               const PurchaseContext& context) {
    PVAnalyticsEvent(AEvent::transactionComplete,
                     {{"item", product.Id()},
                      {"contentType", product.GetContentType()},
                      {"productId", transaction.productStoreId},
                      {"receipt", transaction.receipt},
                      {"transactionId", transaction.transactionId},
                      {"price", transaction.localPrice},
                      {"revenue", transaction.localRevenue},
                      {"currency", transaction.currency},
                      {"usdPrice", transaction.usdPrice},
                      {"usdRevenue", transaction.usdRevenue},
                      {"duration", static_cast<double>(clocks.unixTime - transaction.timestamp)},
                      {"level", context.level},
                      {"context", context.appState},
                      {"decisionTime", context.timePassed}})
        .Send();
}

// The transaction must already carry its error, since value() throws on an empty one. What is sent
// is the technical body, not the localized text shown to the player.
void ReportTransactionFailed(const Transaction& transaction, const PurchaseContext& context) {
    PVAnalyticsEvent(AEvent::transactionFailed, {{"level", context.level},
                                                 {"item", transaction.productGameId},
                                                 {"productId", transaction.productStoreId},
                                                 {"price", transaction.localPrice},
                                                 {"currency", transaction.currency},
                                                 {"message", transaction.error.value().errorBody},
                                                 {"context", context.appState},
                                                 {"timePassed", context.timePassed}})
        .Send();
}

}  // namespace App
