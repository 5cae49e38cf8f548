#pragma once

#include "game/data/Price.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/Labels.h"
#include "ui/features/PriceView.h"

namespace UI {

struct MistDialogData {
    int forceCurrent = 0;
    int forceRequired = 0;
};

// Tells how much power a mist asks for, and where new keepers come from.
class MistDialog : public Dialog<MistDialogData> {
public:
    Ref<UiProgressBarView> progressBar;
    Ref<Button> buttonJourney, buttonShop;
    FIELDS(MistDialog, Inherited<BaseDialog>(*this), progressBar, buttonJourney, buttonShop)

    // Raised when the player asks for the map of levels. The button shows only while the event has a listener.
    static inline Event<> JourneyEvent;

private:
    void OnSetData() override;
    void Prepare() override;
};

struct MistUnlockDialogData {
    std::function<void()> onConfirmCallback;
};

// The good news that a mist can be lifted.
class MistUnlockDialog : public Dialog<MistUnlockDialogData> {
public:
    Ref<Button> button;
    FIELDS(MistUnlockDialog, Inherited<BaseDialog>(*this), button)

private:
    void Prepare() override;
    void OnHiding() override;

    bool hideByConfirm = false;
};

struct PremiumTerritoryData {
    std::string mistName;
    App::Price price;
};

// Sells the land under a premium mist. It closes as soon as any mist opens. PremiumTerritory2Dialog is another template
// of it.
class PremiumTerritoryDialog : public Dialog<PremiumTerritoryData> {
public:
    Ref<Button> okButton;
    Ref<PriceView> priceView;
    FIELDS(PremiumTerritoryDialog, Inherited<BaseDialog>(*this), okButton, priceView)

private:
    void OnSetData() override { priceView->SetPrice(data.price); }
    void Prepare() override;
};

}  // namespace UI
