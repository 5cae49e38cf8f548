// What the player sees and hears of a purchase: that it is paid, that the purse falls short, what the store answered.

#include "economy/purchases/PurchaseManager.h"
#include "game/views/sound/MergeSounds.h"
#include "game/views/sound/SoundManager.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/NotEnoughDialogs.h"

using Game::SoundManager;
using Orvalib::Loc;

namespace App {

struct PurchaseDialogData {
    std::string title, description, additionalInformation;
};

class BasePurchaseDialog : public UI::Dialog<PurchaseDialogData> {
public:
    Ref<Button> okButton;
    Ref<Label> title, description, additionalInformation;
    FIELDS(BasePurchaseDialog, Inherited<BaseDialog>(*this), okButton, title, description,
           Optional(additionalInformation))

private:
    void OnSetData() override {
        title->SetText(data.title);
        description->SetText(data.description);
        if (additionalInformation) additionalInformation->SetText(data.additionalInformation);
    }
    void Prepare() override {
        OnClick(okButton, [this] { Hide(); });
    }
};

class PurchaseSuccessDialog : public BasePurchaseDialog {};
class PurchaseFailureDialog : public BasePurchaseDialog {};

namespace {

template <class TDialog>
TDialog& Show(typename TDialog::Data data = {}, Orvalib::AssetKey asset = {}) {
    return AppManager::dialogManager->ShowDialog<TDialog>(std::move(data), UI::Above, std::move(asset));
}

PurchaseDialogData Thanks() { return {Loc::Str("market_purchase_title"), Loc::Str("market_purchase_desc")}; }

void PlayPurchaseSound(const Price& paid) { SoundManager::playSfx(Game::CurrencySounds::Of(paid.currency).purchase); }

UI::AlertDialog& OfferGems(const GemOffer& offer) {
    const auto accept = [offer] { AppManager::purchaseManager->gamePurchaseController.OnProductForcePurchase(offer); };
    return Show<UI::AlertDialog>({.title = Loc::Str("market_dialog_no_enough_resources_title"),
                                  .text = Loc::Str("market_dialog_no_enough_resources_desc"),
                                  .okPrice = offer.gems,
                                  .okCallback = accept},
                                 {"GemOfferAlert"});
}

const UI::DialogSample offer{"GemOfferAlert",
                             []() -> UI::BaseDialog& { return OfferGems({.gems = Price(CurrencyType::Gem, 12)}); }};

// The jingle is not the dialog's own sound, which that of an offer closing in the same frame would replace.
void ShowThanks() {
    Show<PurchaseSuccessDialog>(Thanks());
    SoundManager::playSfx(Game::Sfx::ui_quest_complete);
}

void ShowFailure(const Orvalib::Transaction& transaction) {
    const Orvalib::TransactionError& error = transaction.error.value();
    Show<PurchaseFailureDialog>({error.title, error.description, Loc::Str(error.errorKey, error.errorNumber)});
}

}  // namespace

DIALOG(PurchaseSuccessDialog, Thanks)
DIALOG(PurchaseFailureDialog, [] {
    return PurchaseDialogData{Loc::Str("error_common_title"), Loc::Str("error_code_payment_declined"),
                              Loc::Str("error_number_title", 6)};
})

// Opens these dialogs and plays the sound of a payment. It is a component of the start scene.
class PurchaseDialogOpener : public Component {
    void OnStart() override {
        untilDestroyed += AppManager::purchaseManager->PaidEvent.Subscribe(&PlayPurchaseSound);

        GamePurchaseController& purse = AppManager::purchaseManager->gamePurchaseController;
        untilDestroyed += purse.GemOfferEvent.Subscribe(&OfferGems);
        untilDestroyed += purse.NotEnoughEvent.Subscribe([] { Show<UI::NotEnoughDialog>(); });
        untilDestroyed += purse.NotEnoughGemsEvent.Subscribe([] { Show<UI::NotEnoughGemsDialog>(); });

        InAppPurchaseController& store = AppManager::purchaseManager->iapPurchaseController;
        untilDestroyed += store.SuccessTransactionEvent.Subscribe([](auto&) { ShowThanks(); });
        untilDestroyed += store.FailedTransactionEvent.Subscribe(&ShowFailure);
    }
};
COMPONENT(PurchaseDialogOpener)

}  // namespace App
