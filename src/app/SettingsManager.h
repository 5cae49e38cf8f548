#pragma once

#include "framework/localization/Locale.h"
#include "framework/persistence/ModuleWithState.h"
#include "framework/utils/INotifier.h"

namespace App {

// Language is no switch; it has a field of its own.
ENUM(SettingType, SoundSwitch, MusicSwitch, Language, PreferMergeFive, OverlapOnlyMerge, ChainMergeAvailable,
     TapConfirmation, NotificationsEnabled)

struct Settings {
    OrderedMap<SettingType, bool> gameSettings;
    Orvalib::Locale currentLocalization = Orvalib::Locale::none;

    FIELDS(Settings, gameSettings, currentLocalization)
};

// What the player has chosen: the language, sound and music, how merging feels. A new player gets the language of the
// device.
class SettingsManager : public Orvalib::ModuleWithState<Settings> {
public:
    SettingsManager() : ModuleWithState("Settings") {}

    const Settings& GetCurrentSettings() const { return Saved(); }

    bool TryGetBoolSettingValue(SettingType type) const;
    void UpdateBoolButtonState(SettingType type, bool state);

    Orvalib::Locale GetCurrentLocale() const { return Saved().currentLocalization; }
    void UpdateLocalization(Orvalib::Locale locale);

    UI::Notifier notificationProvider;  // points to the switches for merging, once they are there to be seen

    Event<> SettingsDialogClosedEvent;
    Event<SettingType, bool> onSettingsLoaded;  // for each switch, at the end of the first frame
    Event<SettingType, bool> onButtonsValueChanged;

    void Prepare() override;

private:
    void ChooseLanguage();
    Routine AnnounceSwitches();
};

}  // namespace App
