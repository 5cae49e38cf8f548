#pragma once

#include "engine/data/Decimal.h"
#include "engine/data/Types.h"

namespace App {

// The receipt of a purchase for real money.
struct UserPurchaseCheque {
    Decimal cost;
    UnixMoment purchaseTime;

    FIELDS(UserPurchaseCheque, cost, purchaseTime)
};

}  // namespace App
