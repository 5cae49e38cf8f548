#pragma once

#include "economy/rewards/ui/RewardCardView.h"
#include "engine/ui/ScrollView.h"
#include "levels/GameLevelControllers.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/UiEntityView.h"

namespace App {

using ChooseRewardsDialogData = Game::GameLevelController::RewardsOffer;

// The rewards of a won level on a row of cards. It answers with those that were taken, which the player has by then.
class ChooseRewardsDialog : public UI::Dialog<ChooseRewardsDialogData, SharedRewards> {
public:
    Ref<Button> submit;
    Ref<RewardsItemsList> rewardsList;
    Ref<ScrollView> scrollRect;
    Ref<SceneObject> timeChestsButton;
    Ref<UI::UiEntityView> flyAnimation;  // rests on the chests' widget
    FIELDS(ChooseRewardsDialog, Inherited<BaseDialog>(*this), submit, rewardsList, scrollRect, timeChestsButton,
           flyAnimation)

    std::string AnalyticsName() const override { return "ChooseRewards"; }

private:
    void Prepare() override;
    Routine ShowCoroutine() override;
    void OnShown() override;
    void UpdateSubmit();  // a lesson withholds the button until all cards are taken, and shows the next
    void FillFreePlace();
    Routine FlyChest();

    int chestsInDepositCount = 0;  // before the level's own
};

}  // namespace App
