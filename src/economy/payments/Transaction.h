#pragma once

#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/data/Decimal.h"

namespace Orvalib {

// What the failure dialog says.
struct TransactionError {
    std::string title, description;  // in the player's language
    std::string errorBody;           // for analytics
    std::string errorKey;            // of the line that shows the number
    int errorNumber = 0;
};

// One attempt to buy something for real money. It is known by its address for as long as it runs.
struct Transaction {
    explicit Transaction(std::string productGameId) : productGameId(std::move(productGameId)) {}

    std::string receipt;
    // The store keeps its share to itself, so a revenue is the whole price. Both are 0 dollars for what was paid in
    // another currency.
    Decimal localPrice, localRevenue;
    Decimal usdPrice, usdRevenue;
    std::string currency;  // the ISO code of the local one
    std::string productGameId, productStoreId;
    std::string transactionId;  // the store's own, once it has reported the purchase
    UnixMoment timestamp = clocks.unixTime;
    std::optional<TransactionError> error;
};

}  // namespace Orvalib
