#pragma once

#include "economy/payments/Transaction.h"
#include "economy/purchases/PurchaseProcess.h"

namespace App {

class MarketProduct;

// Pays every purchase that costs real money, through the store. The screen is dark until the store answers. A purchase
// that the store reports by itself, left over from an earlier run, is delivered like a new one.
class InAppPurchaseController {
public:
    // Begins to listen to the payment system and to the stages.
    void Prepare();

    // Only catalogue products can be bought here; anything else is dropped.
    void BuyProduct(std::shared_ptr<PurchaseProcess> process);

    // Raised for the dialogs after the payment, before the product is delivered.
    Event<const Orvalib::Transaction&> SuccessTransactionEvent;
    Event<const Orvalib::Transaction&> FailedTransactionEvent;

private:
    using TransactionPtr = std::shared_ptr<Orvalib::Transaction>;
    struct Response {
        TransactionPtr transaction;
        bool success;
        bool operator==(const Response&) const = default;
    };

    void OnPurchaseResponse(const Response& response);
    void OnWorldEnter();
    std::shared_ptr<PurchaseProcess> FindProcess(const TransactionPtr& transaction) const;  // only of this run

    std::vector<std::pair<TransactionPtr, std::shared_ptr<PurchaseProcess>>> transactionProcessMap;
    std::vector<Response> pendingResponses;  // they wait for a world that can take the goods
    Subscriptions subscriptions;
};

}  // namespace App
