// The player follows an arrow that points at a button of the HUD, and the bubble of a lesson on the market.

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "engine/ui/Button.h"
#include "tests/player/Player.h"
#include "ui/hud/BaseGameUI.h"

namespace {

bool FollowHudArrow(Player& player) {
    const UI::BaseGameUI* stageUI = UI::BaseGameUI::Current();
    std::vector<const Button*> pointedAt;
    const auto& lesson = App::AppManager::marketManager->tutorialSettings.Composed();
    const bool isToBuy = lesson && !lesson->focusOnProduct.empty();
    if (stageUI)
        stageUI->hud->ForeachElement(UI::HudViewId::Any, [&](UI::BaseHudView& view) {
            const bool hasBubble = isToBuy && view.Effect().HasTooltip();
            if (!view.IsActiveInTree() || !(view.Effect().ArrowPointer() || hasBubble)) return;
            if (const Button* button = Ref(view.Effect().EffectObject())->FirstInTree<Button>())
                pointedAt.push_back(button);
        });
    return !pointedAt.empty() &&
           player.Click(pointedAt[static_cast<std::size_t>(player.Whim() * pointedAt.size())]->Object());
}

const PlayerSkills skills{{PlayerSkill::Arrow, FollowHudArrow}};

}  // namespace
