#pragma once

#include <string>

#include "engine/data/Types.h"

namespace App {

// What the player holds of one currency, and how much fits. It is saved with the profile.
struct CurrencyStorage {
    OrderedMap<std::string, int> expanders;  // what each of them adds to the limit
    int maxAmount = 20;                      // follows from the others; the saved value is not trusted
    int baseSize = 20;                       // 0: unlimited
    int amount = 0;                          // may be above the limit
    std::string type;
    int amountToFillUp = 20;  // as maxAmount

    FIELDS(CurrencyStorage, expanders, maxAmount, baseSize, amount, type, Named("AmountToFillUp", amountToFillUp))
};

}  // namespace App
