#include "ui/tooltips/TooltipSwitcher.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(TooltipSwitcher)
COMPONENT(TooltipControlPoint)
COMPONENT(CommonTooltipView)

ClickOutsideObjectHandler& TooltipSwitcher::ClickOutside() {
    auto* handler = Object().Get<ClickOutsideObjectHandler>();
    return handler ? *handler : Object().Add<ClickOutsideObjectHandler>();
}

void TooltipSwitcher::Subscribe() {
    ClickOutside().AddTarget(*tooltip);
    whileEnabled += ClickOutside().ClickOutsideEvent.Subscribe([this] {
        if (IsTooltipVisible()) HideTooltip();
    });
    for (const Ref<ButtonUiView>& button : buttons)
        if (button) Listen(*button);
    tooltip->SetActive(false);
}

void TooltipSwitcher::Listen(ButtonUiView& button) {
    ClickOutside().AddTarget(button.Object());
    taps[&button] = button.ClickEvent.Subscribe([this] {
        TooltipClickedEvent.Raise();
        if (!customControl) SwitchTooltip();
    });
}

void TooltipSwitcher::RegisterButton(ButtonUiView& button) {
    if (std::ranges::count(buttons, Ref(&button)) > 0) return;
    buttons.push_back(&button);
    Listen(button);
}

void TooltipSwitcher::UnregisterButton(ButtonUiView& button) {
    if (std::erase(buttons, Ref(&button)) == 0) return;
    taps.Remove(&button);
    ClickOutside().RemoveTarget(button.Object());
}

void TooltipSwitcher::SetTooltipVisible(bool visible) {
    tooltip->SetActive(visible);
    VisibilityChangeEvent.Raise();
}

void BaseTooltipControlPoint::Subscribe() {
    whileEnabled += tooltipSwitcher->TooltipClickedEvent.Subscribe([this] { OnButtonClick(); });
}

void CommonTooltipView::ShowTip() {
    StopRoutine(autoHide);
    Object().SetActive(true);
    autoHide = StartRoutine(HideLater());
}

Routine CommonTooltipView::HideLater() {
    co_await Seconds(DELAY_BEFORE_HIDE);
    HideTip();
}

void CommonTooltipView::Subscribe() {
    if (clickOutside) whileEnabled += clickOutside->ClickOutsideEvent.Subscribe([this] { HideTip(); });
}

}  // namespace UI
