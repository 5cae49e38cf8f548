#pragma once

#include "ui/dialogs/Dialog.h"
#include "wiki/ui/WikiTabs.h"

namespace App {

struct MainWikiDialogData {
    Game::EntityChainId chainSelected;  // none: the first chain that has a new card
};

// The front page of the album: a card for every chain, in a tab of things and a tab of keepers.
class MainWikiDialog : public UI::Dialog<MainWikiDialogData> {
public:
    Ref<ChainsWikiTab> chainsTab;
    Ref<EggsWikiTab> eggsTab;
    Ref<UI::UITabButton> chainsButton, eggsButton;

    FIELDS(MainWikiDialog, Inherited<BaseDialog>(*this), chainsTab, eggsTab, chainsButton, eggsButton)

    void SelectTab(BaseWikiTab& tab);

private:
    void Prepare() override;
    void AddTab(BaseWikiTab& tab, UI::UITabButton& button);

    Ref<BaseWikiTab> currentTab;
};

}  // namespace App
