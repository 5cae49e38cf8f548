#pragma once

#include "engine/ui/Button.h"
#include "ui/features/NotificationView.h"
#include "ui/hud/BaseHudView.h"

namespace App {

// A button of the HUD that opens the market.
class MarketHudViewBase : public UI::BaseHudView {
public:
    Ref<Button> button;
    FIELDS(MarketHudViewBase, button)

protected:
    virtual void ShowMarket() = 0;
    void Subscribe() override;
};

// The garden's. Its badge stands for all tabs, its light for the daily gifts.
class MarketHudView : public MarketHudViewBase {
public:
    Ref<UI::NotificationView> notification, highlightNotification;
    FIELDS(MarketHudView, Inherited<MarketHudViewBase>(*this), notification, highlightNotification)

    UI::HudViewId Id() const override { return UI::HudViewId::Market; }
    // Shows or hides the tutorial's egg bubble beside the button.
    void OnHardcodeTooltipUpdate(bool value);

private:
    void ShowMarket() override;
    void Subscribe() override;
    void Unsubscribe() override;
    void FollowShownTabs();
};

}  // namespace App
