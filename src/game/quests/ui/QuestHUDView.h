#pragma once

#include "game/quests/ui/QuestListView.h"
#include "ui/effects/UiViewEffect.h"
#include "ui/hud/BaseHudView.h"
#include "ui/tooltips/TooltipSwitcher.h"

namespace Game {

// The quest button with its list. What it shows besides (progress, a waiting reward, counters) is in QuestHUDView.cpp.
class QuestHUDView : public UI::BaseHudView {
public:
    Ref<UI::UiViewEffect> button;
    Ref<QuestListView> tooltip;
    Ref<UI::BaseTooltipControlPoint> tooltipControlPoint;
    FIELDS(QuestHUDView, button, tooltip, tooltipControlPoint)

    // The current stage's quest view, or null.
    static QuestHUDView* Current();

    UI::HudViewId Id() const override { return UI::HudViewId::Quests; }
    UI::IUiViewEffect& Effect() const override { return *button; }
    // Where a level's goal flies to.
    UI::IUiViewEffect& GetGoalButtonViewEffect() const { return *button; }

    QuestListView& TooltipPointerHandler() const { return *tooltip; }
    // Its ShowTooltip opens the list; in the garden it takes all waiting rewards first.
    UI::BaseTooltipControlPoint& TooltipControlPoint() const { return *tooltipControlPoint; }
    // An empty id shows all chains.
    void SetChainFilter(std::string chain) { tooltip->SetFilter(std::move(chain)); }
};

}  // namespace Game
