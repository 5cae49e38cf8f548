#pragma once

#include "ui/features/ButtonUiView.h"
#include "ui/tools/ClickOutsideObjectHandler.h"

namespace UI {

// Opens and closes one tooltip at a tap on one of its buttons. A tap anywhere else closes it too.
class TooltipSwitcher : public UiElementFeature {
public:
    std::vector<Ref<ButtonUiView>> buttons;
    Ref<SceneObject> tooltip;
    bool customControl = false;  // a tap only raises TooltipClickedEvent
    FIELDS(TooltipSwitcher, buttons, tooltip, customControl)

    virtual void ShowTooltip() { SetTooltipVisible(true); }
    virtual void HideTooltip() { SetTooltipVisible(false); }
    void SwitchTooltip() { IsTooltipVisible() ? HideTooltip() : ShowTooltip(); }
    bool IsTooltipVisible() const { return tooltip->IsActive(); }

    // For buttons that come and go, like those of a list.
    void RegisterButton(ButtonUiView& button);
    void UnregisterButton(ButtonUiView& button);

    Event<> VisibilityChangeEvent;
    Event<> TooltipClickedEvent;  // before the tap switches anything

    void Subscribe() override;
    void Unsubscribe() override { taps.Clear(); }

private:
    ClickOutsideObjectHandler& ClickOutside();
    void Listen(ButtonUiView& button);
    void SetTooltipVisible(bool visible);

    OrderedMap<Ref<ButtonUiView>, Subscription> taps;
};

// Decides in place of a switcher what a tap on its buttons does.
class BaseTooltipControlPoint : public UiElementFeature {
public:
    Ref<TooltipSwitcher> tooltipSwitcher;
    FIELDS(BaseTooltipControlPoint, tooltipSwitcher)

    virtual void OnButtonClick() = 0;
    virtual void ShowTooltip() = 0;

    void Init() override { tooltipSwitcher->customControl = true; }
    void Subscribe() override;
};

class TooltipControlPoint : public BaseTooltipControlPoint {
public:
    void OnButtonClick() override { tooltipSwitcher->SwitchTooltip(); }
    void ShowTooltip() override { tooltipSwitcher->ShowTooltip(); }
};

// A tooltip that hides itself after a while, or at a tap outside.
class CommonTooltipView : public UiElementFeature {
public:
    static constexpr double DELAY_BEFORE_HIDE = 3;

    Ref<ClickOutsideObjectHandler> clickOutside;
    FIELDS(CommonTooltipView, Optional(clickOutside))

    void ShowTip();
    void HideTip() { Object().SetActive(false); }

    void Subscribe() override;
    void Unsubscribe() override { HideTip(); }

private:
    Routine HideLater();

    RoutineRef autoHide;
};

}  // namespace UI
