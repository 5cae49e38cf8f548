#pragma once

#include "engine/ui/Slider.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/PriceView.h"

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

}  // namespace UI
