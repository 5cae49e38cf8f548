#include "services/settings/SettingsDialog.h"

#include "engine/core/Version.h"
#include "engine/device/Clipboard.h"
#include "engine/device/Desktop.h"
#include "framework/GameConfig.h"
#include "framework/localization/LocSync.h"
#include "game/player/ProfileManager.h"
#include "services/rating/AppRaterManager.h"

using namespace App;
using namespace Orvalib;

namespace UI {

DIALOG(SettingsDialog)
DIALOG(LanguageSelectDialog)

static const DialogSample controlsSample("SettingsDialog.controls", []() -> BaseDialog& {
    auto& dialog = AppManager::dialogManager->ShowDialog<SettingsDialog>({}, Above);
    dialog.controlsTabButton->SetOn(true);
    dialog.controls->SetActive(true);
    dialog.controlsLockPanel->SetActive(false);
    return dialog;
});

bool SettingsDialog::AreControlsAllowed() { return AppManager::profile->LevelsProgress() >= 3; }

void SettingsDialog::Prepare() {
    SettingsManager& settings = *AppManager::settingsManager;
    settingsUiView->SetData(&settings.GetCurrentSettings());
    controls->SetActive(AreControlsAllowed());
    controlsLockPanel->SetActive(!AreControlsAllowed());
    controlsNotificationView->SetProvider(&settings.notificationProvider);
    gameVersionText->SetText(fmt::format("v.{}.{:.6}", applicationVersion, GameConfig::buildInfo.commit));
    rateAppButton->Object().SetActive(AppManager::appRater->CanShowRateButtonInSettings());
    ShowPlayerId();
    SetTab(false);

    whileShown += controlsTabButton->ValueChangedEvent.Subscribe([this](bool chosen) { SetTab(chosen); });
    whileShown += AppManager::profile->UserIdUpdateEvent.Subscribe([this](const std::string&) { ShowPlayerId(); });
    OnClick(languageButton, [] { AppManager::dialogManager->ShowDialog<LanguageSelectDialog>({}, Above); });
    OnClick(rateAppButton, [] { AppManager::appRater->ShowEmotionsDialog(AppRaterTrigger::None); });
    OnClick(privacyPolicyButton, [] { Desktop::OpenUrl(GameConfig::buildConfig.privacyPolicyUrl); });
    OnClick(termsOfUseButton, [] { Desktop::OpenUrl(GameConfig::buildConfig.termsOfUseUrl); });
    OnClick(copyIdButton, [this] {
        StopRoutine(copying);
        copying = StartRoutine(CopyId());
    });
}

void SettingsDialog::OnHidden() { AppManager::settingsManager->SettingsDialogClosedEvent.Raise(); }

void SettingsDialog::SetTab(bool showControls) {
    generalTab->SetActive(!showControls);
    controlsTab->SetActive(showControls);
    UI::Notifier& badge = AppManager::settingsManager->notificationProvider;
    if (!showControls || !badge.NotificationAlert()) return;
    AppManager::profile->SetSawControlsSetting(true);
    badge.SetAlert(false);
}

// The backend gives the number, so a player who has never been online has none.
void SettingsDialog::ShowPlayerId() {
    const std::optional<std::string>& id = AppManager::profile->UserId();
    playerIdText->SetText(id.value_or("…"));
    copyIdButton->interactable = id.has_value();
}

Routine SettingsDialog::CopyId() {
    Clipboard::SetText(playerIdText->Text());
    ILocSync& caption = *copyIdButton->Object().FirstInTree<ILocSync>();
    caption.ShowKey("settings_copied");
    co_await Seconds(1);
    caption.ShowKey("settings_copy");
}

void LanguageSelectDialog::OnSetData() { languageUiView->SetData(&AppManager::settingsManager->GetCurrentSettings()); }

}  // namespace UI
