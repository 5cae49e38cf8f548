#pragma once

#include "economy/payments/Transaction.h"
#include "economy/purchases/PurchaseProcess.h"

namespace App {

class MarketProduct;

// Follows the store's answer for one product and reports it to analytics. It delivers nothing, and hears one answer.
class InAppPurchaseProcess {
public:
    InAppPurchaseProcess(const MarketProduct& product, PurchaseContext context);

    // Both ignore the transactions of other products.
    void OnPurchaseDone(const Orvalib::Transaction& transaction);
    void OnPurchaseError(const Orvalib::Transaction& transaction);
    void Dispose() { product = nullptr; }

    const std::int64_t UID;  // counts from 1

    Event<> FinishedEvent;  // before either of the others
    Event<InAppPurchaseProcess&> SuccessEvent;
    Event<InAppPurchaseProcess&, const Orvalib::Transaction&> FailedEvent;

private:
    const MarketProduct* Finish(const Orvalib::Transaction& transaction, std::string_view errorIfUnknown);

    const MarketProduct* product;
    const PurchaseContext context;
};

// The store's two analytics events.
void ReportTransactionComplete(const Orvalib::Transaction& transaction, const MarketProduct& product,
                               const PurchaseContext& context);
void ReportTransactionFailed(const Orvalib::Transaction& transaction, const PurchaseContext& context);

}  // namespace App
