#pragma once

#include "engine/ui/Label.h"
#include "game/core/IGameWorldSubController.h"
#include "game/stage/GameStageController.h"
#include "ui/dialogs/Dialog.h"

namespace App {

// The letter with which the game begins. It lies in its envelope until ActivateAnimation. Then a tap, or the back key,
// completes the text, turns the sheet, and puts it away.
class IntroDialog : public UI::Dialog<> {
public:
    static constexpr char FRONT_TEXT_KEY[] = "intro_dialog_letter_front_text";

    Ref<SceneObject> tapToContinueText, tapToContinueBackText;
    Ref<Typewriter> textFront;
    Ref<Button> areaButton;

    FIELDS(IntroDialog, Inherited<BaseDialog>(*this), tapToContinueText, tapToContinueBackText, textFront, areaButton)

    void ActivateAnimation() { canStartAnimation = true; }
    void HideLetter() { Hide(); }

    std::string AnalyticsName() const override { return "IntroLetterDialog"; }

private:
    enum class DialogState { SkipTypeAnimation, TurnToBack, HideDialog };

    Routine ShowCoroutine() override;
    void OnShown() override;
    void BackButtonAction() override;

    void OnTap();
    Routine ActivateTapToContinue();
    Routine TurnPage();
    Routine Animate(Symbol trigger);

    DialogState currentState = DialogState::SkipTypeAnimation;
    bool canStartAnimation = false;
};

struct IntroDialogConfig {
    bool isEnabled = false;

    FIELDS(IntroDialogConfig, isEnabled)
};

// Brings the letter whenever its stage starts, until the scenario that it belongs to has passed its letter step.
class IntroDialogController : public Component, public Game::IGameWorldSubController {
public:
    static constexpr char DEFAULT_SCENARIO[] = "Garden_1";

    static bool IsIntroLetterEnabled();
    bool IsDialogOpen() const { return bool(dialog); }
    IntroDialog* GetDialog() const { return dialog.Get(); }

    void Init(Game::GameStageConfig&) override {}
    void LoadFrom(const Game::GameWorldState&) override {}
    void Play() override;
    void SaveInto(Game::GameWorldState&) override {}

private:
    Ref<IntroDialog> dialog;
};

}  // namespace App
