#pragma once

#include "economy/payments/Transaction.h"
#include "engine/device/Store.h"

namespace Orvalib {

// The error codes of the store's handler.
namespace MarketErrorTypes {
inline constexpr std::int64_t UnavailableProduct = 50, StoreNotInitialized = 51, UnknownPurchase = 52,
                              UnavailableConnection = 53;
}

// Turns every kind of failure into what the player reads: a title, a description and an error number.
namespace TransactionStatusHandler {

// A code of MarketErrorTypes, of the backend's client, or an HTTP status. Only an unknown one shows `errorText`.
void HandleFail(Transaction& transaction, std::int64_t errorCode, std::optional<std::string> errorText = {});
void HandleFail(Transaction& transaction, PurchaseFailureReason reason);

}  // namespace TransactionStatusHandler
}  // namespace Orvalib
