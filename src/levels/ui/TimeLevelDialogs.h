#pragma once

#include "engine/animation/Animator.h"
#include "game/player/Reward.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

// The dialogs of a time level, in the order in which the player meets them.
namespace Game {

struct GameLevelConfig;
struct GameQuestData;

struct TimeLevelGoalDialogData {
    const GameQuestData* questData = nullptr;
    std::string levelTimeText;
};

class TimeLevelGoalDialog : public UI::Dialog<TimeLevelGoalDialogData> {
public:
    Ref<UI::UiEntityInfoView> goalView;
    Ref<Label> goalQuantityText, levelTimeText, levelActionText;
    Ref<Button> okButton;
    FIELDS(TimeLevelGoalDialog, Inherited<BaseDialog>(*this), goalView, goalQuantityText, levelTimeText,
           levelActionText, okButton)

private:
    void OnSetData() override;
    void Prepare() override;
};

// Three, two, one, go. It closes by itself.
class TimeLevelsGoalTimerDialog : public UI::Dialog<> {
public:
    Ref<Animator> animator;
    Ref<Label> number;
    FIELDS(TimeLevelsGoalTimerDialog, Inherited<BaseDialog>(*this), animator, number)

private:
    Routine ShowCoroutine() override;
    void OnShown() override { Hide(); }
};

// It closes by itself.
class TimeIsUpDialog : public UI::Dialog<> {
public:
    static constexpr float HARDCODED_IDLE_TIME = 1;

    Ref<Animator> animator;
    FIELDS(TimeIsUpDialog, Inherited<BaseDialog>(*this), animator)

private:
    Routine ShowCoroutine() override;
    void OnShown() override { Hide(); }
};

struct TimeLevelBuyTimeDialogData {
    const GameLevelConfig* config = nullptr;
};

// Answers true when time was bought.
class TimeLevelBuyTimeDialog : public UI::Dialog<TimeLevelBuyTimeDialogData> {
public:
    Ref<UI::PriceView> buyTimeButton;
    FIELDS(TimeLevelBuyTimeDialog, Inherited<BaseDialog>(*this), buyTimeButton)

    std::string AnalyticsName() const override { return "BuyTimeDialog"; }

private:
    void Prepare() override;
};

struct TimeLevelRewardDialogData {
    App::SharedReward reward;  // its price is that of taking two
    std::string timerLimitText;
};

// The reward of a race: once for free, or twice for its price.
class TimeLevelRewardDialog : public UI::Dialog<TimeLevelRewardDialogData> {
public:
    Ref<UI::UiEntityView> rewardView;
    Ref<Label> keeperType, keeperLevelText, timerLimitText;
    Ref<Button> continueButton;
    Ref<UI::PriceView> doubleRewardButton;
    FIELDS(TimeLevelRewardDialog, Inherited<BaseDialog>(*this), rewardView, keeperType, keeperLevelText, timerLimitText,
           continueButton, doubleRewardButton)

    std::string AnalyticsName() const override { return "TimeLevelReward"; }

private:
    void OnSetData() override;
    void Prepare() override;
    void Buy(int times, App::Price price);
};

// "Level 3", for the reward of a race.
std::string RewardLevelText(EntityType reward);

}  // namespace Game
