#include "game/data/StageUtils.h"
#include "game/player/ProfileManager.h"
#include "services/settings/SettingsDialog.h"
#include "services/support/SupportManager.h"
#include "ui/hud/BaseHudView.h"

using App::AppManager;

namespace UI {

class SettingsButtonHudView : public BaseHudView {
public:
    Ref<Button> SettingsButton;
    Ref<NotificationView> notificationView;
    FIELDS(SettingsButtonHudView, SettingsButton, notificationView)

    HudViewId Id() const override { return HudViewId::Settings; }

private:
    void Subscribe() override {
        notificationView->SetProvider(&AppManager::support->notifier);
        UI::Notifier& controlsBadge = AppManager::settingsManager->notificationProvider;
        notificationView->SetProvider(&controlsBadge);
        if (Game::StageUtils::IsGarden())
            controlsBadge.SetAlert(SettingsDialog::AreControlsAllowed() && !AppManager::profile->SawControlsSetting());
        whileEnabled += SettingsButton->ClickEvent.Subscribe([] {
            DialogManager& dialogs = *AppManager::dialogManager;
            if (!dialogs.IsShown<SettingsDialog>()) dialogs.ShowDialog<SettingsDialog>({}, Above);
        });
    }
};
COMPONENT(SettingsButtonHudView)

class LanguageButtonHudView : public BaseHudView {
public:
    Ref<Button> languageButton;
    FIELDS(LanguageButtonHudView, languageButton)

    HudViewId Id() const override { return HudViewId::LanguageSelect; }

private:
    void Subscribe() override {
        whileEnabled += languageButton->ClickEvent.Subscribe(
            [] { AppManager::dialogManager->ShowDialog<LanguageSelectDialog>({}, Above); });
    }
};
COMPONENT(LanguageButtonHudView)

}  // namespace UI
