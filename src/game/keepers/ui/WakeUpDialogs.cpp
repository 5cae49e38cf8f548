/*
 * Shows the dialogs that sell a wake-up for one keeper or for a whole home. The controller at the
 * end listens for offers and picks the dialog by whether the offer names a keeper. A click turns
 * the offer into a product and passes it to the purchase manager, and the dialog finishes when a
 * purchase of its product type is reported as successful.
 */
#include "economy/purchases/PurchaseManager.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/keepers/rest/WakeUpProducts.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/KeeperWidgets.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

using namespace App;
using namespace Game;

namespace UI {
namespace {

// Sells a wake-up for gems.
template <class Product>
class WakeUpBaseDialog : public Dialog<WakeUpOffer> {
public:
    Ref<PriceView> wakeUpButton;
    FIELDS(WakeUpBaseDialog, Inherited<BaseDialog>(*this), wakeUpButton)

protected:
    // The product is later built from the same data, so the price on the button is the one it
    // carries.
    void OnSetData() override { wakeUpButton->SetPrice(data.price); }

    void Prepare() override {
        OnClick(wakeUpButton, [this] { OnWakeUpClick(); });
        whileShown += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](IProduct& product) {
            // Matches by type, not by instance: the cast gives null for other purchases, which
            // leave the dialog open.
            if (dynamic_cast<Product*>(&product)) Finish(true);
        });
    }

private:
    void OnWakeUpClick() {
        // Built at the click and not when the dialog opens, so its snapshot of the residents is
        // fresh. If the rest has ended meanwhile, the dialog hides and nothing is bought.
        const auto product = std::make_shared<Product>(data);
        if (product->IsStillOffered()) AppManager::purchaseManager->BuyProduct(product);
        else Hide();
    }
};

class WakeUpAllDialog : public WakeUpBaseDialog<WakeUpAllProduct> {};

class WakeUpOneDialog : public WakeUpBaseDialog<WakeUpProduct> {
public:
    Ref<UiEntityView> preview;
    Ref<Label> keeperName;
    Ref<UiStaminaView> staminaView;
    FIELDS(WakeUpOneDialog, Inherited<WakeUpBaseDialog>(*this), preview, keeperName, staminaView)

private:
    void OnSetData() override {
        // The base version puts the price on the button, so this override has to call it.
        WakeUpBaseDialog::OnSetData();
        preview->SetEntity(data.keeper->Type());
        keeperName->SetText(EntityMetaDataController::GetName(*data.keeper));
        staminaView->SetEntity(data.keeper.Get());
    }

    Routine ShowCoroutine() override {
        // The view may not exist yet when the dialog appears, and the animator is reached through
        // it, so wait before setting the sleeping pose.
        if (!preview->View()) co_await Until([this] { return preview->View() != nullptr; });
        preview->View()->EntityAnimator().SetBool(AnimatorBool::IsSleeping, true);
    }
};

WakeUpOffer SampleOffer() {
    GameContentLayer& layer = *GameManager::current->contentLayer;
    return {.keeper = layer.Create(EntityType("Keeper_1_1"), Cell()), .price{CurrencyType::Gem, 5}};
}

DIALOG(WakeUpOneDialog, SampleOffer)
DIALOG(WakeUpAllDialog, [] { return WakeUpOffer{.price{CurrencyType::Gem, 12}}; })

// Opens the dialog for each offer that the homes make.
class WakeUpDialogsController : public BaseGameController {
public:
    void Prepare() override {
        untilDisposed += manager->restController->WakeUpOfferEvent.Subscribe([](const WakeUpOffer& offer) {
            if (offer.keeper) AppManager::dialogManager->ShowDialog<WakeUpOneDialog>(offer, Above);
            else AppManager::dialogManager->ShowDialog<WakeUpAllDialog>(offer, Above);
        });
    }
};

WORLD_CONTROLLER(WakeUpDialogsController)

}  // namespace
}  // namespace UI
