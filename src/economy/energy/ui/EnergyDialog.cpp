#include "app/localization/TimeFormat.h"
#include "economy/energy/EnergyManager.h"
#include "engine/ui/Slider.h"
#include "framework/localization/Loc.h"
#include "game/player/CurrencyManager.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/PriceView.h"
#include "ui/hud/BaseGameUI.h"
#include "ui/tooltips/GemQuestion.h"

using namespace App;
using Orvalib::Loc;

namespace UI {

struct EnergyDialogData {
    std::function<void(bool confirmed)> callback;  // when it hides; true only after its OK button
};

// How much energy the player has and when the next unit comes, with the offer to fill it up for gems.
class EnergyDialog : public Dialog<EnergyDialogData> {
public:
    Ref<Button> refillButton, confirmButton;
    Ref<PriceView> priceView;
    Ref<Slider> energyBar;
    Ref<Label> description, counter, timer;
    Ref<SceneObject> timerState, maximumState;

    FIELDS(EnergyDialog, Inherited<BaseDialog>(*this), refillButton, confirmButton, priceView, energyBar, description,
           counter, timer, timerState, maximumState)

private:
    void Prepare() override;
    void OnHiding() override;
    void ShowAmount(float barSeconds);
    void ShowState();

    bool confirmed = false;
};

namespace {

CurrencyStorage& Energy() { return AppManager::currency->GetStorage(CurrencyType::Energy).SimpleRead(); }

EnergyDialogData SampleWith(int energy) {
    AppManager::currency->ModifyBy(CurrencyType::Energy, energy - Energy().amount);
    return {};
}

// While the dialog is open, a tap on the counter must not open a second one.
void UpdateHud(const BaseDialog&) {
    const BaseGameUI* stageUI = BaseGameUI::Current();
    if (CurrencyStorageView* counter = stageUI ? stageUI->hud->GetStorageView(HudViewId::CurrencyEnergy) : nullptr)
        counter->SetInteractable(!AppManager::dialogManager->IsShown<EnergyDialog>());
}

class EnergyDialogOpener : public Orvalib::BaseAppModule {
    void Prepare() override {
        untilDestroyed += AppManager::energyManager->DialogEvent.Subscribe([](const EnergyManager::Callback& callback) {
            AppManager::dialogManager->ShowDialog<EnergyDialog>({callback}, Above);
        });
        untilDestroyed += DialogManager::DialogShownEvent.Subscribe(&UpdateHud);
        untilDestroyed += DialogManager::DialogHiddenEvent.Subscribe(&UpdateHud);
    }
};

}  // namespace

COMPONENT(EnergyDialogOpener)
DIALOG(EnergyDialog, [] { return SampleWith(12); })
DIALOG_SAMPLE(EnergyDialog, full, [] { return SampleWith(Energy().MaxAmount()); })

void EnergyDialog::Prepare() {
    ShowAmount(0);
    whileShown += Energy().UpdateEvent.Subscribe([this] { ShowAmount(1); });
    whileShown += AppManager::energyManager->ReplenishTimerEvent.Subscribe([this](std::int64_t) { ShowState(); });
    whileShown +=
        refillButton->Object().Get<GemQuestion>()->BuyEvent.Subscribe([] { AppManager::energyManager->BuyEnergy(); });
    OnClick(confirmButton, [this] {
        confirmed = true;
        Finish(true);
    });
}

void EnergyDialog::OnHiding() {
    if (data.callback) data.callback(confirmed);
}

void EnergyDialog::ShowAmount(float barSeconds) {
    const CurrencyStorage& energy = Energy();
    counter->SetText(Loc::Str("energy_dialog_counter", energy.amount, energy.MaxAmount()));
    const float share = Clamp01(static_cast<float>(energy.amount) / std::max(energy.MaxAmount(), 1));
    const auto show = [this](float value) {
        energyBar->SetNormalizedValue(value);
        energyBar->fill->Object().SetActive(value > 0);
    };
    Tween::KillAll(*energyBar);
    if (barSeconds > 0) Tween::Value(*energyBar, energyBar->NormalizedValue(), share, barSeconds, show);
    else show(share);
    ShowState();
}

void EnergyDialog::ShowState() {
    const int missing = Energy().AmountToFillUp();
    timerState->SetActive(missing > 0);
    maximumState->SetActive(missing <= 0);
    description->SetText(Loc::Str(missing > 0 ? "energy_dialog_desc_restore" : "energy_dialog_desc_max"));
    if (missing <= 0) return;
    timer->SetText(
        TimeFormat::Custom(std::max<std::int64_t>(AppManager::energyManager->TimeToReplenish(), 0), "mm\\:ss"));
    priceView->SetPrice(EnergyManager::GetBuyEnergyPrice(missing));
}

}  // namespace UI
