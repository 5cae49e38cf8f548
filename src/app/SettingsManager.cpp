#include "app/SettingsManager.h"

#include "app/AppManager.h"
#include "app/localization/PVLocalizationManager.h"
#include "engine/device/Device.h"
#include "framework/utils/EnumTools.h"

using namespace Orvalib;

namespace App {
namespace {

// Only a switch with a row here is saved.
constexpr std::pair<SettingType, bool> defaultSwitches[] = {
    {SettingType::MusicSwitch, true},          {SettingType::SoundSwitch, true},
    {SettingType::ChainMergeAvailable, false}, {SettingType::PreferMergeFive, false},
    {SettingType::OverlapOnlyMerge, false},    {SettingType::TapConfirmation, false},
    {SettingType::NotificationsEnabled, true},
};
static_assert(std::size(defaultSwitches) == std::ranges::count(std::string_view(EnumText(SettingType())), ','),
              "every setting but the language has a row");

constexpr std::pair<SystemLanguage, Locale> localesOfDevices[] = {
    {SystemLanguage::Russian, Locale::ru}, {SystemLanguage::German, Locale::de},
    {SystemLanguage::Spanish, Locale::es}, {SystemLanguage::Portuguese, Locale::pt},
    {SystemLanguage::Turkish, Locale::tr}, {SystemLanguage::Italian, Locale::it},
    {SystemLanguage::French, Locale::fr},
};

}  // namespace

APP_MODULE(SettingsManager, settingsManager)

void SettingsManager::Prepare() {
    ModuleWithState::Prepare();
    for (const auto& [type, state] : defaultSwitches)
        if (!Saved().gameSettings.Contains(type)) Change().gameSettings[type] = state;
    if (std::ranges::count(Languages(), GetCurrentLocale()) == 0) ChooseLanguage();
    StartRoutine(AnnounceSwitches());
}

void SettingsManager::ChooseLanguage() {
    const SystemLanguage language = Device::Current().systemLanguage;
    Change().currentLocalization = Locale::en;
    for (const auto& [spoken, locale] : localesOfDevices)
        if (spoken == language) Change().currentLocalization = locale;
    LogInfo("System language {}, will use {}", EnumTools::NameOf(language), EnumTools::NameOf(GetCurrentLocale()));
}

Routine SettingsManager::AnnounceSwitches() {
    co_await EndOfFrame();
    for (const auto [type, state] : Saved().gameSettings) onSettingsLoaded.Raise(type, state);
}

bool SettingsManager::TryGetBoolSettingValue(SettingType type) const {
    const bool* state = Saved().gameSettings.Find(type);
    if (!state) LogError("Setting {} doesn't exist", EnumTools::NameOf(type));
    return state && *state;
}

void SettingsManager::UpdateBoolButtonState(SettingType type, bool state) {
    if (!Saved().gameSettings.Contains(type)) return;
    Change().gameSettings[type] = state;
    onButtonsValueChanged.Raise(type, state);
}

void SettingsManager::UpdateLocalization(Locale locale) {
    if (locale == GetCurrentLocale()) return;
    Change().currentLocalization = locale;
    AppManager::localization->SetCurrentLang(locale);
}

}  // namespace App
