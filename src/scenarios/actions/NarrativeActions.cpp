/*
 * Shows speeches, lessons and the intro letter, and holds the scenario until the player is done
 * with them. Speeches and lessons share one path, which queues a dialog, waits until it has been
 * shown and closed, and hides it if the routine ends early. The keepers' dialogue is instead
 * started through a flag and awaited as a scenario of its own.
 */
#include "scenarios/actions/NarrativeActions.h"

#include "engine/core/ScopeExit.h"
#include "engine/input/TouchInput.h"
#include "framework/localization/Loc.h"
#include "game/stage/GameStageController.h"
#include "scenarios/actions/CameraActions.h"
#include "scenarios/actions/KeeperActions.h"
#include "scenarios/actions/WaitingActions.h"
#include "scenarios/ui/IntroDialog.h"
#include "ui/dialogs/NarrativeDialog.h"

using namespace Orvalib;
using namespace UI;

namespace App {
namespace {

// When the player leaves the world, the dialog goes too, also one that still waits behind another.
template <class TDialog>
Routine Tell(NarrativeDialogData data) {
    DialogManager& dialogs = *AppManager::dialogManager;
    TDialog& dialog = dialogs.ShowDialog<TDialog>(data, Queued);
    // Holds a Ref, because the dialog may be gone before this routine ends.
    const ScopeExit close([open = Ref(&dialog)] {
        if (open) open->Hide();
    });
    if (!data.messages.empty() && std::ranges::count(dialogs.GetCurrentDialogs(), dialog.AnalyticsName()) > 1)
        LogError("Multiple narrative dialogs in same time. Last one starts by: {}", data.messages.front().id);
    // A dialog still in the queue is not over yet, but one that was destroyed is, or the scenario
    // would hang.
    co_await Until([open = Ref(&dialog)] { return !open || open->WasShownAndClosed(); });
}

bool LacksText(const LocalizationKey& key) {
    if (!Loc::Optional(key).empty()) return false;
    LogWarning("Localization key with {} id wasn't found", key.id);
    return true;
}

// Advice for a level comes too late once that is won.
bool CanBeHeard() {
    return TouchInput::Current().IsHandAtRest() && !AppManager::dialogManager->HasDialog() &&
           !Game::GameStageController::current->IsComplete();
}

}  // namespace

Routine NarrativeAction::Execute(GameScenarioContext* context) const {
    co_await Seconds(delay);
    // The hand is asked about only after the delay has run out, so the two waits add up.
    if (waitsForHand) co_await AsSoonAs(CanBeHeard);
    NarrativeDialogData data{
        .messages = messages, .overridenSpeakerEntityType = configSpeaker, .configSpeakerName = configSpeakerName};
    // Lessons leave here, so the typing, the check for missing texts and the speaker below do not
    // apply to them.
    if (withAnimation) co_return co_await Tell<NarrativeDialogWithImages>(data);

    data.useTypeAnimation = shouldUseTypeAnimation;
    // Of three messages with one text missing, two are still shown. With none left the step ends
    // before a saved keeper is demanded.
    std::erase_if(data.messages, LacksText);
    if (data.messages.empty()) co_return LogWarning("All messages are empty in the narrative dialog");
    // A configured speaker wins, and the saved keeper is then not looked up.
    if (shouldShowSpeaker && !configSpeaker) {
        if (!context->state.contentHolder.savedEntitiesMap.Contains(savedKeeperKey))
            throw std::runtime_error(
                "there was an attempt to show a dialog with speakers while player didn't have keepers.");
        data.speakerEntity = SavedEntity(savedKeeperKey, *context);
    }
    co_await Tell<NarrativeDialog>(data);
}

Routine NarrativeDialogAction::Execute(GameScenarioContext* context) const {
    // This is no coroutine, so the flag is set as soon as Execute is called, before the returned
    // wait is run.
    context->SetStaticFlag(scenarioName);
    return Run(WaitForScenarioIsCompleteAction{scenarioName}, context);
}

Routine ShowIntroDialogAction::Execute(GameScenarioContext*) const {
    const auto* intro = Game::GameStageController::current->Object().Get<IntroDialogController>();
    // Without an open letter the wait below would have nothing to wait for.
    if (!intro || !intro->IsDialogOpen()) co_return;
    intro->GetDialog()->ActivateAnimation();
    co_await Until([intro] { return !intro->IsDialogOpen(); });
}

Routine ShowIntroDialogCameraFlyAction::Execute(GameScenarioContext* context) const {
    co_await Run(TranslateCameraAction{{3, 0}, 20}, context);
    // Returns only when the letter is closed, so the last flight does not start over an open one.
    co_await Run(ShowIntroDialogAction{}, context);
    co_await Run(ShowIntroCameraMoveAction{}, context);
}

}  // namespace App
