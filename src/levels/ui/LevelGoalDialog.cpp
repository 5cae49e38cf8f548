#include "levels/ui/LevelGoalDialog.h"

#include "engine/animation/Tween.h"
#include "game/data/AnimationsConfig.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/quests/GameQuest.h"
#include "ui/effects/IUiViewEffect.h"

namespace Game {

COMPONENT(LevelGoalView)
DIALOG(LevelGoalDialog,
       [] { return LevelGoalDialogData{&App::AppManager::instance->GetLevel(6)->World()->mainQuest.quests.back()}; })

void LevelGoalView::Show(const GameQuestData& goal) {
    const GameQuest quest(goal);
    entityContainer->SetEntity(quest.Preview());
    message->SetText(quest.Describe());
}

void LevelGoalDialog::Prepare() {
    if (data.goal) goal->Show(*data.goal);
    whileShown += animator->StateEnteredEvent.Subscribe([this](Symbol state) {
        if (state == Symbol("Close")) Hide();
    });
}

Routine LevelGoalDialog::FlyGoal() {
    const LevelGoalAnimationConfig& config = AnimationsConfig::Current().levelGoalAnimationConfig;
    if (animator->State() != Symbol("Close")) animator->Play("Close");
    goalView->Object().SetActive(true);
    goalView->SetEntity(goal->entityContainer->Entity());
    goal->entityContainer->Clear();

    const Ref<SceneObject> target = data.goalAnimationTarget;
    const bool flies = target && target->IsActiveInTree();
    const Tween flight = Tween::Sequence(*this);
    flight.Insert(0, Tween::Field(*goalView, goalView->alpha, 0, config.motionDuration)
                         .SetEase(flies ? config.fadeCurve : config.fadeCurveNotMoving));
    if (flies) {
        RectTransform& picture = goalView->Rectangle();
        const Vector2 end =
            picture.anchoredPosition + picture.LocalPoint(RectTransform::Require(*target).ScreenPoint());
        flight.Insert(
            0, Tween::Field(picture, picture.anchoredPosition, end, config.motionDuration).SetEase(config.speedCurve));
        flight.Insert(0, Tween::Scale(goalView->Object(), Vector3(config.motionScale), config.motionDuration)
                             .SetEase(config.motionScaleCurve));
    }
    co_await flight;
    if (flies && target) UI::EffectOf(*target).PlaySplash();
    co_await Seconds(config.delayAfter);
}

}  // namespace Game
