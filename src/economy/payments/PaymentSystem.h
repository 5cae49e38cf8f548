#pragma once

#include "economy/payments/PaymentHandler.h"
#include "engine/data/OrderedMap.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// The game's door to the store. A paid purchase is confirmed to the store only when its goods and its id are on the
// disk. So one that a crash cut short is reported again and delivered, and one that is reported twice is delivered
// once.
class PaymentSystem : public Orvalib::BaseAppModule {
public:
    using TransactionPtr = std::shared_ptr<Orvalib::Transaction>;
    static constexpr std::string_view LastPaymentTimestampKey = "lastPaymentTimestamp";

    // The result comes through PaymentResponceEvent; a refusal may come inside the call.
    void StartTransaction(TransactionPtr transaction) { handler->StartTransaction(std::move(transaction)); }
    Event<const TransactionPtr&, bool> PaymentResponceEvent;
    // Called in the frame in which the goods are saved. Only now the payment counts as spent.
    void OnDelivered(const Orvalib::Transaction& transaction);
    Event<> DeliveredEvent;

    float GetTotalSpendUsd() const;
    UnixMoment LastPaymentTimestamp() const { return lastPaymentTimestamp; }  // 0 before the first

    Routine Init() override;

private:
    void CreateHandler();
    void OnProductsUpdated();
    void OnPaymentSuccess(const TransactionPtr& transaction);
    Routine ReportStart();
    Routine ConfirmOnceWritten(std::string transactionId);

    OrderedSet<std::string> deliveredTransactions;
    std::unique_ptr<Orvalib::IPaymentHandler> handler;
    UnixMoment lastPaymentTimestamp;
    Subscriptions subscriptions;
};

}  // namespace App
