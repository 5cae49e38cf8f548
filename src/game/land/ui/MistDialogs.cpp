#include "game/land/ui/MistDialogs.h"

#include "economy/market/MarketManager.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/MistController.h"
#include "ui/dialogs/DelayedDialogManager.h"

using namespace App;
using namespace Game;

namespace UI {
namespace {

PremiumTerritoryData SamplePremium() { return {"PremiumA_01", {CurrencyType::RealMoney, 5}}; }

// Opens the dialogs that the mists ask for, and keeps a mist from clearing behind a dialog.
class MistDialogsController : public BaseGameController {
public:
    void Prepare() override {
        MistController& mists = *manager->mistController;
        untilDisposed += mists.IsDialogOpenEvent.Subscribe([] { return AppManager::dialogManager->HasDialog(); });
        untilDisposed += mists.MistDialogEvent.Subscribe([](const MistGenerator& mist) {
            AppManager::dialogManager->ShowDialog<MistDialog>({mist.removeForce, mist.power}, Above);
        });
        untilDisposed += mists.UnlockOfferEvent.Subscribe([](const MistGenerator&) { ScheduleUnlockOffer(); });
        // A pending offer is cancelled when the player has lifted the last ready mist without it.
        untilDisposed += mists.TerritoryOpenEvent.Subscribe([&mists](MistGenerator&) {
            if (!mists.Find(std::mem_fn(&MistGenerator::IsReadyToAutoOpen)))
                AppManager::delayedDialogs->Cancel<MistUnlockDialog>();
        });
        untilDisposed +=
            AppManager::fogOfWar->PremiumOfferEvent.Subscribe([](const FogOfWarManager::PremiumOffer& offer) {
                AppManager::dialogManager->ShowDialog<PremiumTerritoryDialog>(
                    {offer.fog.Name, offer.product.GetPrice()}, Above, {std::string(offer.dialog)});
            });
    }

private:
    static void ScheduleUnlockOffer() {
        constexpr float delay = 1;
        AppManager::delayedDialogs->ScheduleDialog<MistUnlockDialog>(delay, [] {
            return MistUnlockDialogData{
                [] { GameManager::current->mistController->OpenReadyTerritoryWithSmallestPower(); }};
        });
    }
};

WORLD_CONTROLLER(MistDialogsController)

const DialogSample secondPremium("PremiumTerritory2Dialog",
                                 DialogSample::Of<PremiumTerritoryDialog>(SamplePremium, "PremiumTerritory2Dialog"));

}  // namespace

DIALOG(MistDialog, [] { return MistDialogData{11, 16}; })
DIALOG(MistUnlockDialog)
DIALOG(PremiumTerritoryDialog, SamplePremium)

void MistDialog::OnSetData() {
    progressBar->SetProgress(data.forceCurrent, data.forceRequired, "{0} / {1}");
    buttonJourney->Object().SetActive(JourneyEvent.HasHandlers());
}

void MistDialog::Prepare() {
    OnClick(buttonJourney, [this] {
        JourneyEvent.Raise();
        Hide();
    });
    OnClick(buttonShop, [this] {
        AppManager::marketManager->ShowMarket({.tab = MarketTabId::Eggs});
        Hide();
    });
}

void MistUnlockDialog::Prepare() {
    OnClick(button, [this] {
        hideByConfirm = true;
        Finish(true);
    });
}

void MistUnlockDialog::OnHiding() {
    if (hideByConfirm && data.onConfirmCallback) data.onConfirmCallback();
}

void PremiumTerritoryDialog::Prepare() {
    OnClick(okButton, [this] { AppManager::fogOfWar->BuyOpenTerritory(data.mistName); });
    whileShown += GameManager::current->mistController->TerritoryOpenEvent.Subscribe([this](auto&) { Hide(); });
}

}  // namespace UI
