// The player follows an arrow that points at a button of the HUD.

#include "engine/ui/Button.h"
#include "tests/player/Player.h"
#include "ui/hud/BaseGameUI.h"

namespace {

bool FollowHudArrow(Player& player) {
    const UI::BaseGameUI* stageUI = UI::BaseGameUI::Current();
    const Button* pointedAt = nullptr;
    if (stageUI)
        stageUI->hud->ForeachElement(UI::HudViewId::Any, [&](UI::BaseHudView& view) {
            if (!pointedAt && view.IsActiveInTree() && view.Effect().ArrowPointer())
                pointedAt = Ref(view.Effect().EffectObject())->FirstInTree<Button>();
        });
    return pointedAt && player.Click(pointedAt->Object());
}

const PlayerSkills skills{{PlayerSkill::Arrow, FollowHudArrow}};

}  // namespace
