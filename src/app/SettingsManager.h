#pragma once

#include "framework/localization/Locale.h"
#include "framework/persistence/AutoSaved.h"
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
class SettingsManager : public Orvalib::AutoSaved<Orvalib::BaseAppModule> {
public:
    const Settings& GetCurrentSettings() const { return settings; }

    bool TryGetBoolSettingValue(SettingType type) const;
    void UpdateBoolButtonState(SettingType type, bool state);

    Orvalib::Locale GetCurrentLocale() const { return settings.currentLocalization; }
    void UpdateLocalization(Orvalib::Locale locale);

    // The switches for merging are locked until three levels are won. From then on a badge points to them until the
    // player has looked at them.
    bool IsControlsAllowed() const;
    void MarkControlsSeen();
    UI::Notifier notificationProvider;

    Event<> SettingsDialogClosedEvent;
    Event<SettingType, bool> onSettingsLoaded;  // for each switch, at the end of the first frame
    Event<SettingType, bool> onButtonsValueChanged;

    void Prepare() override;

private:
    void ChooseLanguage();
    Routine AnnounceSwitches();
    void WriteState() override;

    Settings settings;
    const Orvalib::PKey persistenceKey = Orvalib::PKey::Create("Settings", Orvalib::PKey::Type::Game);
};

}  // namespace App
