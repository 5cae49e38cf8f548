#pragma once

#include "ui/tooltips/TooltipSwitcher.h"

namespace UI {

// On a button with a PriceView. One tap buys, but gems that the purse holds are paid only after "Sure?".
class GemQuestion : public TooltipSwitcher {
public:
    Ref<Button> confirmButton;  // in the tooltip
    FIELDS(GemQuestion, Inherited<TooltipSwitcher>(*this), confirmButton)

    Event<> BuyEvent;

    void ShowTooltip() override;
    void Subscribe() override;
};

}  // namespace UI
