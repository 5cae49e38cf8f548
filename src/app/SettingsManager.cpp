#include "app/SettingsManager.h"

#include "app/AppManager.h"
#include "app/localization/PVLocalizationManager.h"
#include "engine/device/Device.h"
#include "framework/utils/EnumTools.h"
#include "game/player/ProfileManager.h"
#include "game/worlds/GameStageController.h"

using namespace Orvalib;

namespace App {
namespace {

constexpr std::pair<SettingType, bool> defaultSwitches[] = {
    {SettingType::MusicSwitch, true},          {SettingType::SoundSwitch, true},
    {SettingType::ChainMergeAvailable, false}, {SettingType::PreferMergeFive, false},
    {SettingType::OverlapOnlyMerge, false},    {SettingType::TapConfirmation, false},
    {SettingType::NotificationsEnabled, true},
};

constexpr std::pair<SystemLanguage, Locale> localesOfDevices[] = {
    {SystemLanguage::Russian, Locale::ru}, {SystemLanguage::German, Locale::de},
    {SystemLanguage::Spanish, Locale::es}, {SystemLanguage::Portuguese, Locale::pt},
    {SystemLanguage::Turkish, Locale::tr}, {SystemLanguage::Italian, Locale::it},
    {SystemLanguage::French, Locale::fr},
};

}  // namespace

APP_MODULE(SettingsManager, settingsManager)

void SettingsManager::Prepare() {
    const auto saved = PersistenceManager::Load<Settings>(persistenceKey);
    for (const auto& [type, state] : defaultSwitches) settings.gameSettings[type] = state;
    for (const auto [type, state] : saved.gameSettings) settings.gameSettings[type] = state;
    settings.currentLocalization = saved.currentLocalization;
    if (std::ranges::count(Languages(), settings.currentLocalization) == 0) ChooseLanguage();
    StartRoutine(AnnounceSwitches());
    untilDestroyed += Game::GameStageController::WorldEnterEvent.Subscribe([this](const auto& stage) {
        if (stage.LevelType() == Game::GameLevelType::Garden)
            notificationProvider.SetAlert(IsControlsAllowed() && !AppManager::profile->SawControlsSetting());
    });
}

bool SettingsManager::IsControlsAllowed() const { return AppManager::profile->LevelsProgress() >= 3; }

void SettingsManager::MarkControlsSeen() {
    if (!notificationProvider.NotificationAlert()) return;
    AppManager::profile->SetSawControlsSetting(true);
    notificationProvider.SetAlert(false);
}

void SettingsManager::ChooseLanguage() {
    const SystemLanguage language = Device::Current().systemLanguage;
    settings.currentLocalization = Locale::en;
    for (const auto& [spoken, locale] : localesOfDevices)
        if (spoken == language) settings.currentLocalization = locale;
    LogInfo("System language {}, will use {}", EnumTools::NameOf(language), EnumTools::NameOf(GetCurrentLocale()));
    dirty = true;
}

Routine SettingsManager::AnnounceSwitches() {
    co_await EndOfFrame();
    for (const auto [type, state] : settings.gameSettings) onSettingsLoaded.Raise(type, state);
}

bool SettingsManager::TryGetBoolSettingValue(SettingType type) const {
    const bool* state = settings.gameSettings.Find(type);
    if (!state) LogError("Setting {} doesn't exist", EnumTools::NameOf(type));
    return state && *state;
}

void SettingsManager::UpdateBoolButtonState(SettingType type, bool state) {
    if (!settings.gameSettings.Contains(type)) return;
    settings.gameSettings[type] = state;
    dirty = true;
    onButtonsValueChanged.Raise(type, state);
}

void SettingsManager::UpdateLocalization(Locale locale) {
    if (locale == settings.currentLocalization) return;
    settings.currentLocalization = locale;
    dirty = true;
    AppManager::localization->SetCurrentLang(locale);
}

void SettingsManager::WriteState() { PersistenceManager::Save(settings, persistenceKey, true); }

}  // namespace App
