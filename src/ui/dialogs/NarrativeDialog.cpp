/*
 * Steps through a list of messages and plays the pages that go with them. Taps and the back key
 * both lead to OnShadowTap, which completes the line, ignores the tap, shows the next message or
 * calls End. The variant with images overrides ShowMessage to swap pages and End to let the last
 * page finish before the dialog hides. Pages run their own entrance when they are enabled, and
 * their exit is a routine that can be awaited.
 */
#include "ui/dialogs/NarrativeDialog.h"

#include "app/localization/PVLoc.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "framework/localization/Loc.h"
#include "game/core/EntityMetaDataController.h"
#include "game/views/entity/GameEntityView.h"

using Orvalib::Loc;
using Orvalib::LocalizationKey;

namespace UI {

DIALOG(NarrativeDialog, [] {
    return NarrativeDialogData{.messages = {"tutorial_portal", "tutorial_market_1"},
                               .useTypeAnimation = true,
                               .overridenSpeakerEntityType = "Keeper_7_1"};  // the longest name
})
DIALOG_SAMPLE(NarrativeDialog, nobody, [] { return NarrativeDialogData{.messages = {"tutorial_keepers_power"}}; })
DIALOG(NarrativeDialogWithImages, [] {
    return NarrativeDialogData{.messages = {"tutorial_keepers_power", "tutorial_lifedew_0", "tutorial_heal_plant_2_lvl",
                                            "tutorial_portal", "tutorial_market_1", "tutorial_market_2",
                                            "tutorial_event_location"}};
})
COMPONENT(BaseTutorialDialog)
COMPONENT(TutorialDialogWithEndSequence)

void NarrativeDialog::ShowSpeaker() {
    const Game::GameEntity* speaker = data.speakerEntity.Get();
    Game::EntityType type = data.overridenSpeakerEntityType;
    // The overriding type wins for the picture, but the name still comes from the entity if there
    // is one and no configured name is given.
    if (!type && speaker) type = speaker->Type();
    for (const Ref<SceneObject>& part : speakerParts) part->SetActive(bool(type));
    if (speakerView) speakerView->SetEntity(type);
    if (!type || !titleField) return;
    if (!data.configSpeakerName.id.empty()) titleField->SetText(Loc::Str(data.configSpeakerName));
    else if (speaker) titleField->SetText(Game::EntityMetaDataController::GetName(*speaker));
    else titleField->SetText(App::PVLoc::EntityName(type.ToString()));
}

void NarrativeDialog::Prepare() {
    OnClick(tapButton, [this] { OnShadowTap(); });
    ShowSpeaker();
    // With no messages the dialog can still be left: on a tap 0 + 1 < 0 is false, so it ends.
    if (data.messages.empty()) {
        message->SetText("");
        LogWarning("Empty narrative step");
    } else {
        ShowMessage(data.messages.front());
    }
    const Game::GameEntityView* view = speakerView ? speakerView->View() : nullptr;
    if (auto* animator = view ? view->Object().Get<Animator>() : nullptr) animator->SetTrigger("Greeting");
}

void NarrativeDialog::ShowMessage(const LocalizationKey& key) {
    Typewriter* typewriter = message->Object().Get<Typewriter>();
    // Without a Typewriter the whole text is there at once and typedUntil is not set by typing, so
    // the next tap is not held back.
    if (!typewriter) return message->SetText(Loc::Str(key));
    typewriter->useTypewriter = data.useTypeAnimation;
    typewriter->ShowText(Loc::Str(key));
}

bool NarrativeDialog::IsTyping() const {
    const Typewriter* typewriter = message->Object().Get<Typewriter>();
    return typewriter && typewriter->IsTyping();
}

void NarrativeDialog::OnLateUpdate() {
    // Renewed in each frame that types, so once typing stops it holds the moment of the last such
    // frame.
    if (IsTyping()) typedUntil = clocks.real;
    if (more) more->SetActive(!IsTyping());
}

void NarrativeDialog::OnShadowTap() {
    constexpr double reactionTime = 0.4;
    if (IsTyping()) {
        message->Object().Get<Typewriter>()->SkipToEnd();
        typedUntil = clocks.real;
        // Because typedUntil was just set, a quick second tap falls into the branch below. If the
        // line was completed at 10.0 s, a tap at 10.3 is ignored and one at 10.5 goes on.
        AskForNextTap();
    } else if (typedUntil.IsSet() && clocks.real - typedUntil < reactionTime) {
        AskForNextTap();  // this one was to complete the line, which nobody has read yet
    } else if (cursor + 1 < data.messages.size()) {
        // With three messages the cursor goes 0, 1, 2; then 2 + 1 < 3 is false and the next tap
        // ends the dialog.
        ShowMessage(data.messages[++cursor]);
    } else {
        End();
    }
}

// Also a tap on a line that was nearly complete is seen to do something.
void NarrativeDialog::AskForNextTap() {
    if (!more) return;
    Tween::KillAll(*more, true);
    more->localScale = Vector3(2);
    Tween::Scale(*more, Vector3(1), 0.4f).SetEase(Ease::OutBack);
}

void NarrativeDialog::BackButtonAction() {
    // The back key keeps to the button's state, so it cannot go on while tapping is switched off.
    if (tapButton->interactable) OnShadowTap();
}

void BaseTutorialDialog::OnEnabled() {
    constexpr float wholeRow = 0.48f, rowWidth = 640, popSeconds = 0.26f;
    // ProceedToEnd may have faded the page to 0, and it would stay invisible when shown again.
    RequireComponent<CanvasGroup>().alpha = 1;
    if (ClipPlayer* deed = Object().Get<ClipPlayer>()) {
        deed->Rewind();
        Tween::KillAll(*deed);
        // The last part starts after at most 0.48 s and needs 0.26 s, so all are in place at 0.74
        // s and the clip begins at 1 s.
        Tween::Timer(*deed, wholeRow + 2 * popSeconds).OnComplete([deed] { deed->Play(); });
    }
    for (const auto& part : Object().Children()) {
        Tween::KillAll(*part, true);
        // Turns the position into a delay from left to right: x = -320 gives 0 s, x = 0 gives 0.24
        // s, x = 320 gives 0.48 s. Parts farther out are clamped to these ends.
        const float fromLeft = Clamp01(RectTransform::Require(*part).anchoredPosition.x / rowWidth + 0.5f);
        // The scale found here becomes the target, which is why older tweens are ended first: a
        // part caught half grown would keep that size.
        const Vector3 scale = std::exchange(part->localScale, Vector3(0));
        Tween::Scale(*part, scale, popSeconds).SetEase(Ease::OutBack).SetDelay(fromLeft * wholeRow);
    }
}

Routine BaseTutorialDialog::ProceedToEnd() {
    if (fadeSeconds > 0) {
        CanvasGroup& group = RequireComponent<CanvasGroup>();
        co_await Tween::Field(group, group.alpha, 0, fadeSeconds);
    }
    Object().SetActive(false);
}

void TutorialDialogWithEndSequence::OnStart() {
    ClipPlayer& animation = *Ref(Object().Get<ClipPlayer>());
    animation.Play(startAnimation);
    animation.PlayQueued(mainAnimation);
}

Routine TutorialDialogWithEndSequence::ProceedToEnd() {
    const Ref animation = Object().Get<ClipPlayer>();
    animation->Rewind();
    co_await NextFrame();
    animation->Play(endAnimation);
    // Whoever awaits the page goes on only after the length of the end clip, so the dialog does
    // not hide in the middle of it.
    co_await Seconds(animation->Length(endAnimation));
}

Routine NarrativeDialogWithImages::Leave(Ref<SceneObject> page) {
    if (!page) co_return;
    if (auto* behaviour = page->Get<BaseTutorialDialog>()) co_await behaviour->ProceedToEnd();
    else page->SetActive(false);
}

void NarrativeDialogWithImages::ShowMessage(const LocalizationKey& key) {
    NarrativeDialog::ShowMessage(key);
    const Ref<SceneObject> page = key.id.empty() ? nullptr : dialogContent->FindChild(key.id);
    // Messages that share a page, or that both have none, leave things as they are.
    if (page == currentImage) return;
    // The old page leaves in its own routine while the new one appears at once, so both can be
    // seen during a fade. Leave holds its own Ref, as currentImage has already moved on.
    StartRoutine(Leave(std::exchange(currentImage, page)));
    if (currentImage) currentImage->SetActive(true);
}

void NarrativeDialogWithImages::End() {
    // Further taps on the last message reach this too while the page is leaving, and must not
    // start a second ending.
    if (!std::exchange(endingInProgress, true)) StartRoutine(Ending());
}

Routine NarrativeDialogWithImages::Ending() {
    co_await Leave(currentImage);
    Hide();
}

}  // namespace UI
