#include "scenarios/ui/IntroDialog.h"

#include "analytics/game/AEvent.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/config/AppConfigManager.h"
#include "engine/animation/Animator.h"
#include "framework/localization/Loc.h"
#include "game/data/AnimationsConfig.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"

using namespace Game;

namespace App {
namespace {

const IntroDialogAnimation& Timing() { return AnimationsConfig::Current().introDialogAnimation; }

UI::BaseDialog& OpenSample() {
    IntroDialog& letter = AppManager::dialogManager->ShowDialog<IntroDialog>({}, UI::Above);
    letter.ActivateAnimation();
    return letter;
}

const UI::DialogSample sample("IntroDialog", OpenSample);

}  // namespace

COMPONENT(IntroDialog)
COMPONENT(IntroDialogController)

Routine IntroDialog::Animate(Symbol trigger) {
    Animator& animator = *Ref(Object().Get<Animator>());
    animator.SetTrigger(trigger);
    return animator.WaitForAnimationEnd();
}

Routine IntroDialog::ShowCoroutine() {
    co_await Until([this] { return canStartAnimation; });
    co_await Animate("StartAnimation");
}

void IntroDialog::OnShown() {
    // The letter appeared while its stage was being built, and the stage has taken the back key since.
    if (IsOnForeground()) ToForeground();
    OnClick(areaButton, [this] { OnTap(); });
    whileShown += textFront->TextShownEvent.Subscribe([this] { StartRoutine(ActivateTapToContinue()); });
    textFront->ShowText(Orvalib::Loc::Str(FRONT_TEXT_KEY));
}

void IntroDialog::BackButtonAction() {
    if (areaButton->Object().IsActive()) OnTap();
}

void IntroDialog::OnTap() {
    switch (currentState) {
    case DialogState::SkipTypeAnimation: return textFront->SkipToEnd();
    case DialogState::TurnToBack: return void(StartRoutine(TurnPage()));
    case DialogState::HideDialog: return Hide();
    }
}

Routine IntroDialog::ActivateTapToContinue() {
    areaButton->Object().SetActive(false);
    co_await Seconds(Timing().delayBeforeFirstTapToContinueAppears);
    currentState = DialogState::TurnToBack;
    tapToContinueText->SetActive(true);
    areaButton->Object().SetActive(true);
}

Routine IntroDialog::TurnPage() {
    PVAnalyticsEvent(AEvent::introLetterPageTurn).Send();
    areaButton->Object().SetActive(false);
    tapToContinueText->SetActive(false);
    currentState = DialogState::HideDialog;
    co_await Animate("SwitchToBack");
    co_await Seconds(Timing().delayBeforeSecondTapToContinueAppears);
    tapToContinueBackText->SetActive(true);
    areaButton->Object().SetActive(true);
}

bool IntroDialogController::IsIntroLetterEnabled() {
    const IntroDialogConfig* config = AppManager::configManager->TryGet<IntroDialogConfig>();
    return !config || config->isEnabled;
}

// A script without a letter step would never open the envelope, so it gets none.
void IntroDialogController::Play() {
    using GameScenarioActionLabel::CanShowIntro;
    const std::string& name = AppManager::configManager->appConfig.introDialogTutorialId;
    const GameScenario* scenario =
        GameManager::current->gameScenarioController->TryGetScenario(name.empty() ? DEFAULT_SCENARIO : name);
    if (!scenario || !scenario->HasLabel(CanShowIntro) || scenario->IsLabelComplete(CanShowIntro)) return;
    if (IsIntroLetterEnabled()) dialog = &AppManager::dialogManager->ShowDialog<IntroDialog>({}, UI::Above);
}

}  // namespace App
