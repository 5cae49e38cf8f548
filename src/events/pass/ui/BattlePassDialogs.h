#pragma once

#include "events/pass/ui/BattlePassStageView.h"
#include "events/ui/EventDialog.h"
#include "game/data/EntityType.h"
#include "ui/elements/ListScroller.h"
#include "ui/features/KeeperWidgets.h"

namespace App {

struct EventStagesListScroller : UI::ListScroller<EventStageInfo> {};

// The festival's ladder.
class BattlePassProgressDialog : public EventDialog {
public:
    Ref<EventStagesListScroller> listScroller;
    Ref<RectTransform> progressLineActive;
    Ref<Button> keyRewardButton, activateButton;
    Ref<UI::KeeperInfoTooltip> keeperInfoTooltip;
    Ref<UI::DynamicLocationTooltip> buyPremiumTooltip;
    FIELDS(BattlePassProgressDialog, Inherited<EventDialog>(*this), listScroller, progressLineActive, keyRewardButton,
           activateButton, keeperInfoTooltip, buyPremiumTooltip)

    // Opens the ticket's dialog. Called by the ladder's cards.
    void OfferTicket();
    void ShowKeeperInfo(Game::EntityType keeper, SceneObject& source) const;
    void ShowPremiumTooltip(SceneObject& source) const;

private:
    void Prepare() override;
    void UpdateView();
    void ScrollToStage(int stage, bool animate);
    std::vector<EventStageInfo> Stages() const;
    float ProgressLineWidth() const;
};

}  // namespace App
