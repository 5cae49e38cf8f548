#pragma once

#include "engine/data/Decimal.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// Keeps a cheque of every purchase for real money in the profile. Some offers choose their price by the average.
class UserAveragePurchaseManager : public Orvalib::BaseAppModule {
public:
    static constexpr int MAX_DAYS = 30;      // for which a cheque counts
    static constexpr int DEFAULT_VALUE = 5;  // the average while none does

    // In the prices of the table, whatever the store has charged.
    Decimal GetAverageUserChequeCost() const;

    void Prepare() override;
};

}  // namespace App
