#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "game/tools/AnimationHelpers.h"
#include "game/views/sound/SoundLoop.h"
#include "levels/ui/ScoresStarsView.h"
#include "ui/dialogs/Dialog.h"

namespace Game {

struct ScoresDialogData {
    std::function<int()> GetScore, GetHighscore;
    std::function<bool()> IsNewHighscore;
    App::LevelStars stars{};
    std::vector<Ref<GameQuest>> missed;           // those that have earned none
    std::function<void()> onScoresCountingStart;  // there may be none

    // These apply only to a level before the garden.
    int levelsBeforeGarden = 0;  // still to be played after this one
    int coinsForLevelQuantity = 0, gemsForLevelQuantity = 0;
};

// Celebrates a win: the stars fall, then this score and the best one count up. A press of its button ends the counting,
// and as soon as the score has been seen, the dialog closes. The next press closes it at once.
class ScoresDialog : public UI::Dialog<ScoresDialogData> {
public:
    Ref<Label> highscoreField, scoreField;
    Ref<ScoresStarsView> starsView;
    Ref<SceneObject> newRecordObject, missedObject;
    Ref<AnimatedFlagSwitch> startCountingSwitch;
    Ref<Animator> animator;
    FIELDS(ScoresDialog, Inherited<BaseDialog>(*this), Optional(highscoreField), Optional(scoreField),
           Optional(starsView), Optional(newRecordObject), Optional(missedObject), startCountingSwitch, animator)

    std::string AnalyticsName() const override { return "Scores"; }

protected:
    void Prepare() override;
    void OnCloseButton() override { SkipDialog(); }
    void BackButtonAction() override;

private:
    void StartScoresCounting();
    void SkipDialog();
    Routine GoOn();
    void OnStarFall(Symbol star);

    Tween sequence;
    SoundLoop loop;
    bool isScoresCountingStarted = false, isScoresCountingDone = false;
};

// An islet on the way to the garden, with the reward that waits on it.
class ScoreDialogPoint : public RectComponent {
public:
    Ref<SceneObject> rewardObject, passed;
    bool keepsReward = false;  // the garden itself, which stays
    FIELDS(ScoreDialogPoint, rewardObject, passed, keepsReward)

    void SkipAnimation();
    void PlayRewardAnimation();
};

// The same before the garden: it pays the level's coins and gems, and a keeper hops one islet on.
class ScoresDialogTutorial : public ScoresDialog {
public:
    static constexpr int LEVEL_TRANSITIONS_COUNT = 5;

    Ref<Slider> levelProgressSlider;
    Ref<SceneObject> pointsParent, fireworks;
    Ref<RectTransform> keeperAnimation;
    FIELDS(ScoresDialogTutorial, Inherited<ScoresDialog>(*this), levelProgressSlider, pointsParent, fireworks,
           keeperAnimation)

private:
    void Prepare() override;
    void OnShown() override { StartRoutine(Travel()); }
    Routine Travel();
    void Pay(const std::string& currency, int amount);
    void MoveKeeper();
    void PlaceKeeper(float place);
    ScoreDialogPoint* Point(int index) const;

    int levelIndex = 0;
};

}  // namespace Game
