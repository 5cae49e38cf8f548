#include "game/land/ui/PayLockDialog.h"

#include "economy/purchases/PayLockProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/localization/Loc.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityFactory.h"
#include "game/land/EntityPayLockController.h"
#include "game/land/storage/ManufactureController.h"

using namespace App;
using namespace Game;

namespace UI {

DIALOG(PayLockDialog, [] {
    const EntityType type = "PiggyBank_0";
    const Entities standing = GameManager::current->contentLayer->GetEntities(type);
    return PayLockDialogData{standing.empty() ? EntityCreator().SpawnSingle(type).result.at(0) : standing.front()};
})

namespace {

// What all that lies in a thing is worth.
int CoinsIn(const GameEntity& thing) {
    int coins = 0;
    if (Storehouse* storehouse = thing.Get<Storehouse>())
        for (auto [name, storage] : storehouse->storageMap)
            for (const auto [type, count] : storage.GetEntitiesAmount({}))
                if (const auto* inside = EntityFactory::Current().GetEntityDescription(type);
                    inside && inside->currencySourceType == CurrencyType::Coin)
                    coins += count * inside->currencySourceAmount;
    return coins;
}

bool StillSaves(const GameEntity& thing) {
    const auto makesMore = [](const ManufactureProcess* process) {
        return process->CanProduce() && process->storage->HasFreeSpace();
    };
    return std::ranges::any_of(GameManager::current->Get<ManufactureController>()->GetProcesses(thing), makesMore);
}

}  // namespace

void PayLockDialog::OnSetData() {
    const int coins = CoinsIn(*data.item);
    const char* words = StillSaves(*data.item) ? "pay_lock_dialog_more_coins" : "pay_lock_dialog_coins";
    text->SetText(coins > 0 ? Orvalib::Loc::Str(words, coins) : Orvalib::Loc::Str("pay_lock_dialog_text"));
    const Price& price = data.item->Get<PayLock>()->price;
    currency = price.currency;
    infoView->SetEntity(data.item->Type());
    purchaseButton->SetPrice(price);
    purchaseButton->SetAnalyticsName(data.item->Type().ToString());
}

void PayLockDialog::Prepare() {
    OnClick(purchaseButton, [this] {
        AppManager::purchaseManager->BuyProduct(std::make_shared<PayLockProduct>(*data.item->Get<PayLock>()));
    });
    whileShown += data.item->RemoveEvent.Subscribe([this](GameEntity&) { Hide(); });
    whileShown +=
        GameManager::current->Get<EntityPayLockController>()->LockStateChangeEvent.Subscribe([this](PayLock& lock) {
            if (lock.entity == data.item.Get()) Finish(true);
        });
}

Orvalib::AnalyticsValue PayLockDialog::AnalyticsDescription() const {
    return Orvalib::OAEventParameters{{"item", infoView->Entity()}};
}

class PayLockDialogOpener : public BaseGameController {
    void Prepare() override {
        untilDisposed += manager->Get<EntityPayLockController>()->PayLockDialogEvent.Subscribe(
            [](PayLock& lock) { AppManager::dialogManager->ShowDialog<PayLockDialog>({lock.entity}, Above); });
    }
};
WORLD_CONTROLLER(PayLockDialogOpener)

}  // namespace UI
