#pragma once

#include "framework/localization/LocalizationKey.h"
#include "game/core/GameEntity.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/UiEntityView.h"

namespace UI {

struct NarrativeDialogData {
    std::vector<Orvalib::LocalizationKey> messages;
    bool useTypeAnimation = false;
    Ref<Game::GameEntity> speakerEntity;  // gives the picture and the name, unless these two do
    Game::EntityType overridenSpeakerEntityType;
    Orvalib::LocalizationKey configSpeakerName;
};

// Somebody's lines, one after the other. A tap or the back key completes a line that is being typed, else goes on.
class NarrativeDialog : public Dialog<NarrativeDialogData> {
public:
    Ref<Label> message;  // with a Typewriter, if it may be typed
    Ref<Button> tapButton;
    Ref<UiEntityView> speakerView;
    Ref<Label> titleField;
    std::vector<Ref<SceneObject>> speakerParts;  // switched off while nobody speaks
    Ref<SceneObject> more;                       // shown while the line is complete

    FIELDS(NarrativeDialog, Inherited<BaseDialog>(*this), message, tapButton, Optional(speakerView),
           Optional(titleField), speakerParts, Optional(more))

    std::string AnalyticsName() const override { return "Narrative"; }
    void OnLateUpdate() override;

protected:
    virtual void ShowMessage(const Orvalib::LocalizationKey& key);
    virtual void End() { Hide(); }

private:
    void Prepare() override;
    void OnShadowTap() override;
    void BackButtonAction() override;
    void ShowSpeaker();
    void AskForNextTap();
    bool IsTyping() const;

    std::size_t cursor = 0;
    RealMoment typedUntil;  // when the line was complete
};

// A page of a NarrativeDialogWithImages. Its parts pop up one after the other, and then its ClipPlayer, if it has one,
// acts out the deed.
class BaseTutorialDialog : public Orvalib::BaseComponent {
public:
    float fadeSeconds = 0;
    FIELDS(BaseTutorialDialog, fadeSeconds)

    // The player has read the page, and it is hidden.
    virtual Routine ProceedToEnd();

    void OnEnabled() override;
};

// A page that acts something out with the clips of its ClipPlayer: one to begin, one while it is read, one to end.
class TutorialDialogWithEndSequence : public BaseTutorialDialog {
public:
    Symbol startAnimation, mainAnimation, endAnimation;

    FIELDS(TutorialDialogWithEndSequence, startAnimation, mainAnimation, endAnimation)

    Routine ProceedToEnd() override;  // the page stays, with the last frame of its end

    void OnEnabled() override {}
    void OnStart() override;
};

// A lesson: each message comes with the child of the dialog's content that is named after its key.
class NarrativeDialogWithImages : public NarrativeDialog {
private:
    void ShowMessage(const Orvalib::LocalizationKey& key) override;
    void End() override;
    Routine Ending();
    static Routine Leave(Ref<SceneObject> page);

    Ref<SceneObject> currentImage;
    bool endingInProgress = false;
};

}  // namespace UI
