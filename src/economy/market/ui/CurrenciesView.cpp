#include "app/AppManager.h"
#include "economy/energy/EnergyManager.h"
#include "economy/market/MarketManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/Text.h"
#include "framework/localization/Loc.h"
#include "game/data/StageUtils.h"
#include "game/player/CurrencyManager.h"
#include "scenarios/GameScenarioController.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/tools/ClickOutsideObjectHandler.h"
#include "ui/tools/RectTools.h"

using namespace App;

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

COMPONENT(CurrencyStorageViewTooltip)
COMPONENT(CurrenciesView)

void CurrencyStorageViewTooltip::ShowFor(const CurrencyStorageView& counter) {
    const CurrencyStorage& storage = AppManager::currency->GetStorage(counter.currency).Read();
    count->SetText(Orvalib::Loc::Str("currency_tooltip_title_count_" + ToLower(counter.currency), storage.amount,
                                     storage.MaxAmount()));
    buttons->SetActive(Game::StageUtils::IsGarden());
    right->Object().SetActive(counter.currency == CurrencyType::Coin);
    Object().SetActive(true);

    counter.Dock().Place();
    RectTransform::Require(Object()).RebuildLayout();
    Object().SetPosition(counter.Dock().Object().Position());
    // It is measured at its full size, although it is only beginning to unfold.
    const Vector3 scale = std::exchange(Object().localScale, Vector3(1));
    RectTools::KeepOnScreen(*panel);
    Object().localScale = scale;
}

void CurrenciesView::OnEnabled() {
    for (CurrencyStorageView* counter : Object().GetInTree<CurrencyStorageView>(SceneObject::Inactive::Include))
        whileEnabled +=
            counter->ClickEvent.Subscribe([this](const std::string& currency) { OnCounterClick(currency); });
    whileEnabled += clickOutsideHandler->ClickOutsideEvent.Subscribe([this] { HideTooltip(); });
    whileEnabled += tooltip->left->ClickEvent.Subscribe([this] { OpenShopMainPage(); });
    whileEnabled += tooltip->right->ClickEvent.Subscribe([this] { OpenShopEggsPage(); });
    clickOutsideHandler->AddTarget(tooltip->Object());
}

// A dialog or a filter may take the counter away without any tap.
void CurrenciesView::OnUpdate() {
    if (tooltipTarget && (!tooltipTarget->Visible() || AppManager::dialogManager->HasDialog())) HideTooltip();
}

CurrencyStorageView* CurrenciesView::TryGetCurrencyStorageView(const std::string& currency) const {
    for (CurrencyStorageView* counter : Object().GetInTree<CurrencyStorageView>(SceneObject::Inactive::Include))
        if (counter->currency == currency) return counter;
    return nullptr;
}

void CurrenciesView::OnCounterClick(const std::string& currency) {
    if (currency == CurrencyType::Gem) return OpenOnlyGemsPage();
    if (currency == CurrencyType::Energy) return OpenEnergyDialog();
    if (AppManager::dialogManager->HasDialog()) return;
    if (tooltipTarget) HideTooltip();
    else ShowTooltip(*TryGetCurrencyStorageView(currency));
}

void CurrenciesView::ShowTooltip(CurrencyStorageView& counter) {
    // Its buttons lead to the market, which the lesson has yet to show.
    if (Game::StageUtils::IsGarden() &&
        !Game::GameManager::current->gameScenarioController->IsScenarioComplete("MarketTutorial_2"))
        return;
    tooltipTarget = &counter;
    tooltip->ShowFor(counter);
    clickOutsideHandler->AddTarget(counter.Object());
}

void CurrenciesView::HideTooltip() {
    if (!tooltipTarget) return;
    clickOutsideHandler->RemoveTarget(std::exchange(tooltipTarget, {})->Object());
    tooltip->Object().SetActive(false);
}

void CurrenciesView::OpenOnlyGemsPage() {
    AppManager::marketManager->ShowMarket(
        {.tabs = Game::StageUtils::IsGarden() ? MarketTabId::None : MarketTabId::Gems, .tab = MarketTabId::Gems});
}

void CurrenciesView::OpenEnergyDialog() { AppManager::energyManager->ShowDialog(); }

void CurrenciesView::OpenShopMainPage() {
    AppManager::marketManager->ShowMarket({.tab = MarketTabId::Main});
    HideTooltip();
}

void CurrenciesView::OpenShopEggsPage() {
    AppManager::marketManager->ShowMarket({.tab = MarketTabId::Eggs});
    HideTooltip();
}

}  // namespace UI
