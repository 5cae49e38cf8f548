#pragma once

#include "ui/currencies/CurrencyStorageView.h"
#include "ui/tools/ClickOutsideObjectHandler.h"

namespace UI {

// Hangs under a counter and says how full the purse is. In the garden its buttons lead to the market.
class CurrencyStorageViewTooltip : public Component {
public:
    Ref<Label> count;
    Ref<RectTransform> panel;  // stays on the screen, while the tail stays at the counter
    Ref<SceneObject> buttons;
    Ref<ButtonUiView> left, right;
    FIELDS(CurrencyStorageViewTooltip, count, panel, buttons, left, right)

    void ShowFor(const CurrencyStorageView& counter);
};

// The counters of a HUD, and what a tap on one does: gems lead to the market, energy to its dialog, and the others
// switch the tooltip.
class CurrenciesView : public Component {
public:
    Ref<CurrencyStorageViewTooltip> tooltip;
    Ref<ClickOutsideObjectHandler> clickOutsideHandler;
    FIELDS(CurrenciesView, tooltip, clickOutsideHandler)

    CurrencyStorageView* TryGetCurrencyStorageView(const std::string& currency) const;

    static void OpenOnlyGemsPage();
    static void OpenEnergyDialog();
    void OpenShopMainPage();
    void OpenShopEggsPage();
    void HideTooltip();

    void OnEnabled() override;
    void OnUpdate() override;

private:
    void OnCounterClick(const std::string& currency);
    void ShowTooltip(CurrencyStorageView& counter);

    Ref<CurrencyStorageView> tooltipTarget;
};

}  // namespace UI
