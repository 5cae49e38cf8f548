#pragma once

#include "engine/animation/Animator.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/UiEntityView.h"

namespace Game {

struct GameQuestData;

// A quest's picture and text.
class LevelGoalView : public UI::UiElementFeature {
public:
    Ref<UI::UiEntityView> entityContainer;
    Ref<Label> message;
    FIELDS(LevelGoalView, entityContainer, message)

    void Show(const GameQuestData& goal);
};

struct LevelGoalDialogData {
    const GameQuestData* goal = nullptr;
    Ref<SceneObject> goalAnimationTarget;  // the quest button; while it is hidden the picture fades where it is
};

// Shows the goal of a level for a moment, closes by itself, and lets the goal's picture fly to the quest button.
class LevelGoalDialog : public UI::Dialog<LevelGoalDialogData> {
public:
    Ref<LevelGoalView> goal;
    Ref<UI::UiEntityView> goalView;  // the one that flies
    Ref<Animator> animator;
    FIELDS(LevelGoalDialog, Inherited<BaseDialog>(*this), goal, goalView, animator)

private:
    void Prepare() override;
    Routine ShowCoroutine() override { return animator->WaitForAnimationEnd(); }
    Routine HideCoroutine() override { return AllOf(FlyGoal(), animator->WaitForAnimationEnd()); }
    Routine FlyGoal();
};

}  // namespace Game
