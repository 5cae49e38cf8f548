#include "wiki/ui/DragonBookDialog.h"

#include "app/localization/PVLoc.h"
#include "game/core/GameContentLayer.h"
#include "game/land/LifeForceController.h"
#include "scenarios/GameScenarioController.h"
#include "ui/elements/FillList.h"
#include "ui/features/Tabs.h"

using namespace Game;
using namespace UI;

namespace App {

// A bookmark: the kind's picture and power, and a badge while it can merge. One that was never met is a grey egg.
class DragonChainTab : public UiCompositeView<DragonChainInfo> {
public:
    Ref<SceneObject> unknownChainTabState;
    Ref<UITabButton> tabBtn;
    Ref<UiEntityView> preview;
    FIELDS(DragonChainTab, unknownChainTabState, tabBtn, preview)

private:
    void OnSetData(DragonChainInfo& chain) override {
        Object().name = chain.chain.type.ToString();
        updates = chain.UpdateEvent.Subscribe([this] { Redraw(); });
        Redraw();
    }
    void OnClearData() override { updates.End(); }
    void Dispose() override { updates.End(); }

    void Redraw() {
        const DragonChainInfo& chain = *Data();
        unknownChainTabState->SetActive(chain.Unknown());
        tabBtn->Object().SetActive(!chain.Unknown());
        if (chain.Unknown()) return;
        tabBtn->SetLabel(std::to_string(chain.Power()));
        tabBtn->notification->SetAlert(chain.RestrictedMergeAvailable());
        preview->SetEntity(chain.chain.TitleEntity());
    }

    Subscription updates;
};

namespace {

DragonBookData Sample() {
    GameContentLayer& layer = *GameManager::current->contentLayer;
    if (!layer.HasEntities(EntityType("Keeper_1_3")))
        for (const char* type : {"Keeper_1_1", "Keeper_1_1", "Keeper_1_1", "Keeper_1_2", "Keeper_1_3", "Keeper_2_1"})
            layer.Create(type, {});
    return AppManager::dragonBookManager->GetData(nullptr);
}

}  // namespace

COMPONENT(DragonChainTab)
DIALOG(DragonBookDialog, Sample)

void DragonBookDialog::Prepare() {
    totalDragonPower->SetText(std::to_string(data.totalPower));
    bookmarks = FillListOf<DragonChainTab>(*tabs, data.items);
    for (int index = 0; index < std::ssize(bookmarks); ++index)
        OnClick(bookmarks[index]->tabBtn, [this, index] { SelectTab(index); });
    SelectFirstPage();

    DragonBookManager& book = *AppManager::dragonBookManager;
    whileShown += cardsPanel->BuyEggClickedEvent.Subscribe([&book](EntityType egg) { book.BuyEgg(egg); });
    whileShown += cardsPanel->MergeClickedEvent.Subscribe([this, &book](const DragonCardItem& item) {
        Hide();
        book.Merge(item);
    });
    whileShown += cardsPanel->RefreshedEvent.Subscribe(
        [this] { titleForceView->label->SetText(std::to_string(cardsPanel->Chain().Power())); });
    // Also when a merge of another kind than the open page shows ends behind the book.
    LifeForceController& force = *GameManager::current->Get<LifeForceController>();
    whileShown +=
        force.UpdateEvent.Subscribe([this, &force] { totalDragonPower->SetText(std::to_string(force.TotalForce())); });
    OnClick(titleForceView, [this] { cardsPanel->ShowTooltip(LocUsage::Power, *titleForceView->tooltipButton); });
    // The lesson leaves only the merge button, unless the player has sold one of its three keepers meanwhile.
    const bool canMerge = std::ranges::any_of(data.items, &DragonChainInfo::RestrictedMergeAvailable);
    whileShown += GameManager::current->gameScenarioController->SubscribeFlag(
        WorldFlag::MergeButtonArrows,
        [this, canMerge](bool taught) { closeButton->Object().SetActive(!taught || !canMerge); });
}

void DragonBookDialog::SelectFirstPage() {
    if (data.selectedEntity) NavigateTo(*data.selectedEntity);
    if (selectedTab >= 0 || data.items.empty()) return;
    const auto merging = std::ranges::find_if(data.items, &DragonChainInfo::RestrictedMergeAvailable);
    SelectTab(merging == data.items.end() ? 0 : static_cast<int>(merging - data.items.begin()));
}

void DragonBookDialog::SelectTab(int index) {
    const int previous = std::exchange(selectedTab, index);
    if (previous == index) return;
    for (int each = 0; each < std::ssize(bookmarks); ++each) bookmarks[each]->tabBtn->SetFeatureActive(each == index);

    const std::shared_ptr<DragonChainInfo>& chain = data.items.at(index);
    chainTitle->SetText(PVLoc::ChainName(chain->chain.type.ToString()));
    titleForceView->label->SetText(std::to_string(chain->Power()));
    cardsPanel->SetData(chain);
    if (GameEntity* first = chain->FirstToMerge()) cardsPanel->ScrollTo(*first);
    if (previous >= 0) cardsPanel->DealCards();
}

void DragonBookDialog::NavigateTo(GameEntity& entity) {
    const auto holder = std::ranges::find_if(data.items, [&](const auto& chain) { return chain->Holds(entity); });
    if (holder == data.items.end()) return;
    SelectTab(static_cast<int>(holder - data.items.begin()));
    cardsPanel->ScrollTo(entity);
}

void DragonBookDialog::ToBackground(DialogType newcomer) {
    Dialog::ToBackground(newcomer);
    cardsPanel->ToBackground();
}

void DragonBookDialog::ToForeground() {
    Dialog::ToForeground();
    cardsPanel->ToForeground();
}

}  // namespace App
