#pragma once

#include "ui/dialogs/Dialog.h"
#include "wiki/ui/DragonCardsPanel.h"

namespace App {

class DragonChainTab;

// The keeper book: a bookmark for each kind of keeper, and the page of the selected one.
class DragonBookDialog : public UI::Dialog<DragonBookData> {
public:
    Ref<Label> chainTitle, totalDragonPower;
    Ref<UI::UiLifeForceView> titleForceView;
    Ref<SceneObject> tabs;
    Ref<DragonCardsPanel> cardsPanel;

    FIELDS(DragonBookDialog, Inherited<BaseDialog>(*this), chainTitle, totalDragonPower, titleForceView, tabs,
           cardsPanel)

    // It scrolls to the first card that can merge.
    void SelectTab(int index);
    void NavigateTo(Game::GameEntity& entity);

    std::string AnalyticsName() const override { return "DragonBook"; }

private:
    void Prepare() override;
    void ToBackground(UI::DialogType newcomer) override;
    void ToForeground() override;
    void SelectFirstPage();

    std::vector<Ref<DragonChainTab>> bookmarks;
    int selectedTab = -1;
};

}  // namespace App
