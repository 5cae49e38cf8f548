#include "economy/market/ui/MarketDialog.h"

#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/data/StageUtils.h"
#include "game/views/sound/SoundManager.h"
#include "ui/elements/Palette.h"

using Orvalib::EnumTools::NameOf;

namespace App {

DIALOG(MarketDialog, [] { return MarketSettings{.tab = MarketTabId::Eggs}; })
DIALOG_SAMPLE(MarketDialog, main, [] { return MarketSettings{.tab = MarketTabId::Main}; })
DIALOG_SAMPLE(MarketDialog, gems, [] { return MarketSettings{.tab = MarketTabId::Gems}; })
DIALOG_SAMPLE(MarketDialog, focus, [] {
    constexpr MarketTabId eggs = MarketTabId::Eggs;
    return MarketSettings{.tabs = eggs, .tab = eggs, .focusOnProduct = "keeper_2_gold"};
})

// Bricks buy nothing outside the garden.
UI::HudViewId MarketDialog::HudRequired() const {
    return BaseDialog::HudRequired() |
           (Game::StageUtils::IsGarden() ? UI::HudViewId::CurrencyStone : UI::HudViewId::None);
}

void MarketDialog::OnSetData() {
    const UI::Palette& icons = UI::Palette::Get(tabIconsPalette);
    for (BaseTabModule* module : AppManager::marketManager->GetTabModules()) {
        tabModules.push_back(module);
        const std::string name = NameOf(module->id);
        tabsButtonBtnPanel->AddTab({}, icons.GetSprite(name), &module->notifier).Object().name = name;
    }
    ApplySettings(data);
}

// The tab leaves only when the dialog is gone, so that the picture in which it fades away still has its cards.
void MarketDialog::Prepare() {
    whileShown += tabsButtonBtnPanel->ClickEvent.Subscribe([this](int index) { ShowTab(index); });
    untilDestroyed += UI::DialogManager::DialogHiddenEvent.Subscribe([this](const BaseDialog& hidden) {
        if (&hidden == this) ReturnOpenedTabToPool();
    });
}

void MarketDialog::ToForeground() {
    BaseDialog::ToForeground();
    if (const auto settings = std::exchange(savedSettings, {})) ApplySettings(*settings);
}

void MarketDialog::ApplySettings(MarketSettings settings) {
    if (!IsOnForeground()) {
        savedSettings = std::move(settings);
        return;
    }
    currentSetting = std::move(settings);
    for (int index = 0; index < std::ssize(tabModules); ++index) {
        const BaseTabModule* module = tabModules[index].Get();
        tabsButtonBtnPanel->TabSetActive(index,
                                         module && HasFlag(currentSetting.tabs | currentSetting.tab, module->id));
    }
    ShowTab(ChooseTab());
    if (currentTabView) PointAtProduct();
}

// The tab that was asked for, else one with an alert, else the lowest of those that are allowed; -1 without any.
int MarketDialog::ChooseTab() const {
    if (const int asked = IndexOf(currentSetting.tab); asked >= 0) return asked;
    if (const int alerting = GetIndexOfTabWithNotification(); alerting >= 0) return alerting;
    for (const MarketTabId id : Orvalib::EnumTools::GetValues<MarketTabId>())
        if (HasFlag(currentSetting.tabs, id) && IndexOf(id) >= 0) return IndexOf(id);
    return -1;
}

int MarketDialog::IndexOf(MarketTabId id) const {
    for (int index = 0; index < std::ssize(tabModules); ++index)
        if (tabModules[index] && tabModules[index]->id == id) return index;
    return -1;
}

// A tab that is not allowed wins too, if it has a higher priority than the alerts before it.
int MarketDialog::GetIndexOfTabWithNotification() const {
    int chosen = -1, bestPriority = 0;
    for (int index = 0; index < std::ssize(tabModules); ++index) {
        const BaseTabModule* module = tabModules[index].Get();
        if (!module || !module->notifier.NotificationAlert()) continue;
        if (!HasFlag(data.tabs, module->id) && module->priority <= bestPriority) continue;
        chosen = index;
        bestPriority = module->priority;
    }
    return chosen;
}

void MarketDialog::PointAtProduct() {
    if (const std::string& focus = currentSetting.focusOnProduct; !focus.empty()) {
        currentTabView->SetFocusOn(focus);
        return currentTabView->ScrollTo(focus, false);
    }
    currentTabView->RemoveFocus();
    const MarketProduct* product = AppManager::purchaseManager->FindInProducts(currentSetting.scrollTo);
    if (product && Tools::EnoughQuests(*product)) currentTabView->ScrollTo(product->Id(), false);
}

void MarketDialog::ShowTab(int index) {
    if (std::exchange(currentTabIndex, index) == index) return;
    ReturnOpenedTabToPool();
    if (index < 0) return;
    BaseTabModule& module = *tabModules[index];
    currentTabView =
        ResourcesProvider::marketTabFactory->CreateView<BaseMarketTabView>(module.viewName.Text(), *tabsContainer);
    currentTabView->Open(module, currentSetting);
    Game::SoundManager::playSfx(module.sound);
    tabsButtonBtnPanel->SetSelected(index);
    titleLocSync->ShowKey(module.id == MarketTabId::Daily ? "market_dialog_title_daily_rewards"
                                                          : "market_dialog_title_shop");
    LogTabOpen(NameOf(module.id));
}

void MarketDialog::ReturnOpenedTabToPool() {
    if (const Ref<BaseMarketTabView> view = std::exchange(currentTabView, {})) view->RemoveToPool();
}

}  // namespace App
