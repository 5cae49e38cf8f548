#pragma once

#include "engine/ui/Slider.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"
#include "ui/tooltips/TooltipController.h"

namespace UI {

// The counter of one currency on the HUD. It follows the wallet, except while money flies into it or out of it: then it
// counts along with the flights, and reads the wallet again when the last has ended.
class CurrencyStorageView : public BaseHudView, public ITooltipTarget {
public:
    std::string currency;
    Ref<Slider> slider;
    Ref<Label> textField;
    Ref<RectTransform> currencyIcon, tooltipDock;
    bool ShowMaxValue = false;  // "18/30"
    FIELDS(CurrencyStorageView, currency, slider, textField, currencyIcon, tooltipDock, ShowMaxValue)

    HudViewId Id() const override { return HudIdFromCurrency(currency); }
    RectTransform& Dock() const override { return *tooltipDock; }
    RectTransform& AnimationTarget() const { return *currencyIcon; }
    RectTransform& PointerTarget() const { return textField->Rectangle(); }

    bool Interactable() const;
    void SetInteractable(bool interactable);
    Event<const std::string&> ClickEvent;  // with its currency

    int CurrentValue() const { return currentValue; }

    // Stops the shown number from following the wallet for as long as the result lives. Meanwhile only Count changes
    // it.
    Contribution AddAnimation(Owner animation);
    void Count(int delta);
    void PlayBlinkAnimation();

    void Subscribe() override;

private:
    void Synchronize();
    void Refresh();

    int currentValue = 0;
    OwnerFlag animations;
};

}  // namespace UI
