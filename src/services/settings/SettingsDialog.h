#pragma once

#include "app/SettingsManager.h"
#include "engine/ui/Toggle.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/NotificationView.h"

namespace UI {

// The player's switches on two tabs, the way to the languages, and the number by which support knows the player. Its
// switches are views of the settings (SettingsViews.cpp) and change them through the SettingsManager.
class SettingsDialog : public Dialog<> {
public:
    Ref<UiCompositeView<App::Settings>> settingsUiView;
    Ref<Toggle> controlsTabButton;
    Ref<SceneObject> generalTab, controlsTab;
    Ref<SceneObject> controls, controlsLockPanel;  // on that tab, one or the other
    Ref<NotificationView> controlsNotificationView;
    Ref<Button> languageButton, rateAppButton, copyIdButton, privacyPolicyButton, termsOfUseButton;
    Ref<Label> playerIdText, gameVersionText;

    FIELDS(SettingsDialog, Inherited<BaseDialog>(*this), settingsUiView, controlsTabButton, generalTab, controlsTab,
           controls, controlsLockPanel, controlsNotificationView, languageButton, rateAppButton, copyIdButton,
           privacyPolicyButton, termsOfUseButton, playerIdText, gameVersionText)

    // The switches for merging are locked until three levels are won. From then on a badge points to them until the
    // player has looked at them.
    static bool AreControlsAllowed();

private:
    void Prepare() override;
    void OnHidden() override;
    void SetTab(bool showControls);
    void ShowPlayerId();
    Routine CopyId();

    RoutineRef copying;
};

// One button for each language. A tap switches all texts at once; the dialog stays open.
class LanguageSelectDialog : public Dialog<> {
public:
    Ref<UiCompositeView<App::Settings>> languageUiView;
    FIELDS(LanguageSelectDialog, Inherited<BaseDialog>(*this), languageUiView)

private:
    void OnSetData() override;
};

}  // namespace UI
