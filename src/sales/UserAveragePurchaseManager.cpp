#include "sales/UserAveragePurchaseManager.h"

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/utils/TimeTools.h"
#include "game/player/ProfileManager.h"

namespace App {

APP_MODULE(UserAveragePurchaseManager, userAveragePurchaseManager, purchaseManager)

Decimal UserAveragePurchaseManager::GetAverageUserChequeCost() const {
    AppManager::profile->DeleteOldCheques(MAX_DAYS);
    const std::vector<UserPurchaseCheque>& cheques = AppManager::profile->GetPurchaseCheques();
    Decimal sum;
    for (const UserPurchaseCheque& cheque : cheques) sum += cheque.cost;
    return cheques.empty() ? Decimal(DEFAULT_VALUE) : sum / cheques.size();
}

// It subscribes before the sales do, so they see the average with the new cheque in it.
void UserAveragePurchaseManager::Prepare() {
    untilDestroyed += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](const IProduct& product) {
        if (!product.GetPrice().IsRealMoney()) return;
        AppManager::profile->AddPurchaseCheque({product.ConfigPrice().value, Orvalib::TimeTools::Now()});
        LogWarning("[AVG CHECK] Average check now is {}$", GetAverageUserChequeCost().ToString());
    });
}

}  // namespace App
