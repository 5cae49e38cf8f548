#include "wiki/ui/MainWikiDialog.h"

#include "game/data/EntityFactory.h"

using namespace Game;

namespace App {

DIALOG(MainWikiDialog)
DIALOG_SAMPLE(MainWikiDialog, keepers,
              [] { return MainWikiDialogData{EntityFactory::Current().GetChainOf("Keeper_1_1")->type}; })

void MainWikiDialog::Prepare() {
    AddTab(*chainsTab, *chainsButton);
    AddTab(*eggsTab, *eggsButton);

    const GameEntityChain* chain = EntityFactory::Current().chains.TryGetChain(data.chainSelected);
    if (chain && chain->isDragon) SelectTab(*eggsTab);
    else SelectTab(*chainsTab);
    if (data.chainSelected) currentTab->ScrollTo(data.chainSelected);
    else chainsTab->ScrollToFirstNew();
}

void MainWikiDialog::AddTab(BaseWikiTab& tab, UI::UITabButton& button) {
    tab.Init();
    tab.Hide();
    button.notification->SetProvider(&tab.notifier);
    OnClick(Ref(&button), [this, &tab] { SelectTab(tab); });
}

void MainWikiDialog::SelectTab(BaseWikiTab& tab) {
    if (&tab == currentTab.Get()) return;
    if (currentTab) currentTab->Hide();
    currentTab = &tab;
    tab.Show();
    chainsButton->SetFeatureActive(&tab == chainsTab.Get());
    eggsButton->SetFeatureActive(&tab == eggsTab.Get());
    LogTabOpen(tab.Object().name);
}

}  // namespace App
