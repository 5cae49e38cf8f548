#pragma once

#include "economy/market/TabModule.h"
#include "economy/market/ui/BaseMarketTabView.h"
#include "framework/localization/LocSync.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/Tabs.h"
#include "ui/tooltips/DynamicTooltip.h"

namespace App {

// The market's stall: a row of tab buttons, and the view of one tab at a time. It knows nothing of what the tabs show.
// Open it through MarketManager::ShowMarket.
class MarketDialog : public UI::Dialog<MarketSettings> {
public:
    Ref<UI::UITabsButtonPanel> tabsButtonBtnPanel;
    TemplateName tabIconsPalette;  // by the names of the tabs
    Ref<SceneObject> tabsContainer;
    Ref<Orvalib::RichTextLocSync> titleLocSync;
    Ref<UI::NameAndDescriptionTooltip> tooltip;  // for all tabs, as it lies over the awning

    FIELDS(MarketDialog, Inherited<BaseDialog>(*this), tabsButtonBtnPanel, tabIconsPalette, tabsContainer, titleLocSync,
           tooltip)

    // While another dialog covers the market, the settings are applied only once it is uncovered.
    void ApplySettings(MarketSettings settings);
    void ShowTab(int index);

    std::string AnalyticsName() const override { return "Market"; }
    UI::HudViewId HudRequired() const override;

private:
    void OnSetData() override;
    void Prepare() override;
    void ToForeground() override;

    int ChooseTab() const;
    int IndexOf(MarketTabId id) const;
    int GetIndexOfTabWithNotification() const;
    void PointAtProduct();
    void ReturnOpenedTabToPool();

    std::vector<Ref<BaseTabModule>> tabModules;
    MarketSettings currentSetting;
    std::optional<MarketSettings> savedSettings;
    Ref<BaseMarketTabView> currentTabView;
    int currentTabIndex = -1;
};

}  // namespace App
