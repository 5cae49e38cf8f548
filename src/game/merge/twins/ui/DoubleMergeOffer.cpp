// The side of DoubleMergeManager that opens its dialog and buys what that offers.
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/merge/twins/ui/DoubleMergeDialog.h"

using namespace Orvalib;

namespace App {

APP_MODULE(DoubleMergeManager, doubleMerge, resourceProvider, dialogManager)

Routine DoubleMergeManager::Init() {
    untilDestroyed += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](IProduct& bought) {
        if (dialog && dynamic_cast<DoubleMergeProduct*>(&bought)) dialog->Hide();
    });
    return BaseAppModule::Init();
}

void DoubleMergeManager::ShowDialog(Game::EntityType contentType, const std::string& containerId,
                                    UnixMoment creationTime, UnixMoment destroyTime, bool isFree) {
    const Price price = isFree ? Price::Zero() : GetBuyPrice(contentType);
    // The end of an earlier offer is not announced: no dome may vanish between the two.
    whileOffering.Clear();
    if (dialog) dialog->Hide();

    const auto product = std::make_shared<DoubleMergeProduct>(contentType, containerId, price);
    auto& offer = AppManager::dialogManager->ShowDialog<UI::DoubleMergeDialog>(
        {product, contentType, creationTime, destroyTime}, UI::Above);
    dialog = &offer;
    whileOffering += offer.BuyEvent.Subscribe(
        [](std::shared_ptr<IProduct> wanted) { AppManager::purchaseManager->BuyProduct(std::move(wanted)); });
    whileOffering += offer.HiddenEvent.Subscribe([this](UI::BaseDialog&) {
        dialog = {};
        ChangeDestroyEnabledEvent.Raise(true);
    });
    ChangeDestroyEnabledEvent.Raise(false);
}

}  // namespace App
