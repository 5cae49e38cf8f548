#pragma once

#include "ui/tooltips/TooltipSwitcher.h"

namespace UI {

// On a button with a PriceView. One tap buys, but gems that the purse holds are paid only after "Sure?".
class GemQuestion : public TooltipSwitcher {
public:
    Ref<Button> confirmButton;  // in the tooltip
    float margin = 32;          // of the price from the ends of its list, for the tooltip to fit
    FIELDS(GemQuestion, Inherited<TooltipSwitcher>(*this), confirmButton, margin)

    Event<> BuyEvent;

    void ShowTooltip() override;
    void Subscribe() override;
};

}  // namespace UI
