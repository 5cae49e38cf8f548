#pragma once

#include "ui/elements/DataViews.h"
#include "ui/features/CustomButtonUiView.h"
#include "ui/features/KeeperWidgets.h"
#include "ui/features/UiEntityView.h"
#include "wiki/DragonBookManager.h"

namespace App {

class DragonCardsPanel;

// The card of an egg or a keeper in the keeper book. Its button merges as many of that type as the book can. Where the
// board would not merge so few, the first tap only asks.
class DragonBookCardView : public UI::UiContextableCompositeView<Game::GameEntity, DragonCardsPanel> {
public:
    Ref<Label> title;
    Ref<UI::UiEntityView> entityView;
    Ref<UI::CustomButtonUiView> mergeButton;
    FIELDS(DragonBookCardView, title, entityView, mergeButton)

    void SetContext(DragonCardsPanel* value) override { panel = value; }
    // Reads anew how many can merge.
    virtual void UpdateMergeCount();

protected:
    void Init() override;
    void OnSetData(Game::GameEntity& entity) override;

    DragonCardsPanel* panel = nullptr;
    int mergeCount = 0;

private:
    void OnMergeClicked();
    void ShowConfirmation(bool shown);
    Routine AskForConfirmation();

    bool mergeConfirmRequired = false;
    RoutineRef confirmation;
    std::pair<int, bool> onButton;  // the count and the question that its label shows
};

class DragonBookEggView : public DragonBookCardView {
public:
    // Stays hidden for so many seconds, and then pops up.
    void PlayAppearance(float delay) { StartRoutine(Appear(delay)); }

private:
    void OnSetData(Game::GameEntity& entity) override;
    Routine Appear(float delay);
};

// A keeper's card also has its level, a button to rename it, and its stamina and power while nothing can merge.
class DragonBookDragonView : public DragonBookCardView {
public:
    Ref<Label> level;
    Ref<UI::UiKeeperInfoView> keeperInfo;
    Ref<Button> editButton;
    FIELDS(DragonBookDragonView, Inherited<DragonBookCardView>(*this), level, keeperInfo, editButton)

    void UpdateMergeCount() override;
    void PopUp(float delay);

private:
    void Init() override;
    void OnSetData(Game::GameEntity& entity) override;
    void UpdateArrow();

    std::optional<int> shownLevel;
};

}  // namespace App
