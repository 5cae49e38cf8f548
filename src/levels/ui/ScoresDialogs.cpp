#include "levels/ui/ScoresDialogs.h"

#include "economy/rewards/RewardsManager.h"
#include "game/camera/CameraController.h"
#include "game/data/AnimationsConfig.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "game/views/sound/SoundManager.h"
#include "ui/currencies/CurrencyStorageAnimationController.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;

namespace Game {
namespace {

constexpr float countingSeconds = 1.5f, secondsToSeeScore = 0.7f, pointsSoundGap = 0.1f;
constexpr float hopSeconds = 0.6f, hopHeight = 60;

ScoresDialogData Sample() {
    return {.GetScore = [] { return 4860; },
            .GetHighscore = [] { return 4860; },
            .IsNewHighscore = [] { return true; },
            .stars = LevelStars(3),
            .missed = {GameQuestController::Current()->GetActiveQuests().at(1)},
            .levelsBeforeGarden = 2};
}

Tween CountUp(Label& label, int to) {
    return Tween::Value(label, 0.f, static_cast<float>(to), countingSeconds,
                        [&label](float value) { label.SetText(std::to_string(std::lround(value))); });
}

}  // namespace

COMPONENT(ScoresStarView)
COMPONENT(ScoresStarsView)
COMPONENT(ScoreDialogPoint)
DIALOG(ScoresDialog, Sample)
DIALOG(ScoresDialogTutorial, Sample)

void ScoresDialog::Prepare() {
    if (scoreField) scoreField->SetText("0");
    if (highscoreField) highscoreField->SetText("0");
    if (newRecordObject) newRecordObject->SetActive(false);
    if (starsView) starsView->SetStars(data.stars, data.missed);
    if (missedObject) missedObject->SetActive(!data.missed.empty());
    whileShown += startCountingSwitch->ChangeEvent.Subscribe([this](bool) { StartScoresCounting(); });
    whileShown += animator->ClipEvent.Subscribe([this](Symbol star) { OnStarFall(star); });
    SoundManager::playSfx(Sfx::ui_lvl_complete);
}

// The clip names the star that has just landed.
void ScoresDialog::OnStarFall(Symbol star) {
    const SceneObject* place = starsView ? starsView->Object().FindChild(star.Text()) : nullptr;
    if (!place || !Ref(place->Get<ScoresStarView>())->Collected()) return;
    SoundManager::playSfx(Sfx::sfx_star_drop);
    if (CameraController* camera = GameStageController::CurrentCamera())
        camera->Shake(AnimationsConfig::Current().starFallCameraShakeAnimation);
}

void ScoresDialog::StartScoresCounting() {
    if (std::exchange(isScoresCountingStarted, true)) return;
    if (data.onScoresCountingStart) data.onScoresCountingStart();
    isScoresCountingDone = !highscoreField;
    if (isScoresCountingDone) return;

    if (newRecordObject) newRecordObject->SetActive(data.IsNewHighscore());
    loop = SoundManager::PlayOneLoopingClip(Sfx::ui_lvl_points, pointsSoundGap);
    sequence = Tween::Sequence(*this);
    if (scoreField) sequence.Append(CountUp(*scoreField, data.GetScore()));
    sequence.Append(CountUp(*highscoreField, data.GetHighscore()));
    sequence.OnComplete([this] {
        loop.Kill();
        SoundManager::playSfx(Sfx::ui_lvl_points_end);
        isScoresCountingDone = true;
    });
}

void ScoresDialog::SkipDialog() {
    if (isScoresCountingDone) return Finish(true);
    if (!isScoresCountingStarted) animator->Play("LevelScoreDialogIdle");
    StartScoresCounting();
    sequence.Complete();
    StartRoutine(GoOn());
}

Routine ScoresDialog::GoOn() {
    co_await Seconds(secondsToSeeScore);
    Finish(true);
}

void ScoresDialog::BackButtonAction() {
    if (closeButton->interactable) SkipDialog();
}

// ---- Before the garden ----

void ScoreDialogPoint::SkipAnimation() {
    rewardObject->SetActive(false);
    passed->SetActive(true);
}

void ScoreDialogPoint::PlayRewardAnimation() {
    const Tween pop =
        Tween::Sequence(*this).Append(Tween::Scale(*rewardObject, Vector3(1.3f), 0.3f).SetEase(Ease::OutBack));
    pop.AppendInterval(0.2f).Append(
        Tween::Scale(*rewardObject, Vector3(keepsReward ? 1 : 0), 0.2f).SetEase(Ease::InBack));
}

void ScoresDialogTutorial::Prepare() {
    ScoresDialog::Prepare();
    closeButton->interactable = false;
    levelIndex = LEVEL_TRANSITIONS_COUNT - data.levelsBeforeGarden;
    levelProgressSlider->SetNormalizedValue(std::max(0.f, levelIndex - 1.f) / LEVEL_TRANSITIONS_COUNT);
    if (Point(levelIndex))
        for (int index = 0; index < levelIndex; ++index) Point(index)->SkipAnimation();
    keeperAnimation->Object().SetActive(levelIndex > 0);
    PlaceKeeper(std::max(0, levelIndex - 1));
}

Routine ScoresDialogTutorial::Travel() {
    const TutorialLevelsTooltipAnimation& config = AnimationsConfig::Current().tutorialLevelsTooltipAnimation;
    co_await Seconds(config.delayBeforeAnimationStart);
    if (ScoreDialogPoint* point = Point(levelIndex)) point->PlayRewardAnimation();
    co_await Seconds(config.delayBeforeCurrenciesAnimation);
    Pay(CurrencyType::Coin, data.coinsForLevelQuantity);
    Pay(CurrencyType::Gem, data.gemsForLevelQuantity);
    co_await Seconds(config.delayBeforeSliderAnimation);
    co_await Tween::Value(*this, levelProgressSlider->NormalizedValue(),
                          static_cast<float>(levelIndex) / LEVEL_TRANSITIONS_COUNT, config.sliderFillSpeed,
                          [this](float share) { levelProgressSlider->SetNormalizedValue(share); });
    MoveKeeper();
    if (data.levelsBeforeGarden == 0) {
        co_await Seconds(config.delayBeforeFireworks);
        fireworks->SetActive(true);
    }
    closeButton->interactable = true;
}

void ScoresDialogTutorial::Pay(const std::string& currency, int amount) {
    const UI::BaseGameUI* stageUI = UI::BaseGameUI::Current();
    const UI::CurrencyStorageView* counter =
        stageUI ? stageUI->hud->GetStorageView(UI::HudIdFromCurrency(currency)) : nullptr;
    if (ScoreDialogPoint* point = Point(levelIndex); point && counter && counter->IsActiveInTree())
        Ref(counter->Object().Get<UI::CurrencyStorageAnimationController>())
            ->ShowCollectAnimation(currency, RectTransform::Require(*point->rewardObject), amount,
                                   AnimationsConfig::Current().tutorialLevelsTooltipAnimation.currencyFlyPointOffset);
    AppManager::rewards->CollectOwedMoney(currency);
}

void ScoresDialogTutorial::MoveKeeper() {
    keeperAnimation->Object().SetActive(true);
    Tween::Value(*this, 0.f, 1.f, hopSeconds, [this](float share) {
        PlaceKeeper(std::max(0.f, levelIndex - 1 + share));
        keeperAnimation->nudge.y = hopHeight * 4 * share * (1 - share);
    }).SetEase(Ease::Linear);
}

void ScoresDialogTutorial::PlaceKeeper(float place) {
    keeperAnimation->anchors.min.x = keeperAnimation->anchors.max.x = place / LEVEL_TRANSITIONS_COUNT;
}

ScoreDialogPoint* ScoresDialogTutorial::Point(int index) const {
    const auto points = pointsParent->GetInTree<ScoreDialogPoint>(SceneObject::Inactive::Include);
    if (index >= 0 && index < std::ssize(points)) return points[index];
    LogError("level index {} is bigger then quantity of small point objects in Dialog", index);
    return nullptr;
}

}  // namespace Game
