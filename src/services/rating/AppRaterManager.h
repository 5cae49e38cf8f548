#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/player/Profile.h"

namespace App {

ENUM(AppRaterTrigger, None, KeyObjectRestore, MistClear, DailyRewardClaim, HighCombo, MaxStarsLevelClear,
     NewKeeperLevel, MistClearPremium)
ENUM(RateEmotion, None, Sad, Upset, Fine, Great)

// It is written in content/tables/settings.yaml.
struct AppRaterConfig {
    bool enabled = false;
    std::string googlePlayURL;
    std::vector<int> skipDelays;  // days after the first skip, the second and so on; the last one repeats
    int minGameDay = 0, minLevelsProgress = 0;
    // Seconds of game time between the happy moment and the question.
    int triggerNewKeeperLevelDelay = 0, triggerKeyObjectRestoredDelay = 0, triggerPTMistClearedDelay = 0;
    int triggerHighComboDelay = 0, triggerMistClearedDelay = 0, triggerEPClaimedDelay = 0;
    int triggerEQCompletedDelay = 0;  // no trigger has it

    int DelayOf(AppRaterTrigger trigger) const;

    FIELDS(AppRaterConfig, enabled, googlePlayURL, skipDelays, minGameDay, minLevelsProgress,
           triggerNewKeeperLevelDelay, triggerKeyObjectRestoredDelay, triggerPTMistClearedDelay, triggerHighComboDelay,
           triggerMistClearedDelay, triggerEPClaimedDelay, triggerEQCompletedDelay)
};

// Asks a player who knows the game how they like it, shortly after a happy moment. The happiest face leads to the
// store, the others to a form for feedback. Each no postpones the next question further.
class AppRaterManager : public Orvalib::BaseAppModule {
public:
    enum class Page { Emotions, Feedback, Rate };

    // Returns true if the rating question will be asked. A trigger that does not qualify is dropped.
    bool Trigger(AppRaterTrigger trigger);
    bool CanTrigger() const;

    // Each of these dialogs replaces the one that is open.
    void ShowEmotionsDialog(AppRaterTrigger trigger);
    void ShowFeedbackDialog(AppRaterTrigger trigger) { DialogEvent.Raise(Page::Feedback, trigger); }
    void ShowRateDialog(AppRaterTrigger trigger) { DialogEvent.Raise(Page::Rate, trigger); }
    Event<Page, AppRaterTrigger> DialogEvent;

    // Postpones the next question after the player closed a dialog, unless they opened it themselves (trigger None).
    void DelayNextShow(AppRaterTrigger trigger) const;
    void OpenStoreToRateGame() const;
    void CompleteRate() const;
    bool CanShowRateButtonInSettings() const;

    Routine Init() override;

    AppRaterConfig config;

private:
    void OnLevelWon(std::string_view levelId, LevelStars stars);
    Routine Prompt(AppRaterTrigger trigger);
    Routine TriggerInGarden(AppRaterTrigger trigger);

    RoutineRef prompting;
};

}  // namespace App
