#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "engine/ui/Toggle.h"
#include "ui/elements/Binder.h"

using namespace App;

namespace UI {

COMPOSITE(SettingsUiView, Settings)
COMPOSITE(LanguageUiView, Settings)

// Ties the Toggle of its object to one switch of the settings.
class SettingsBoolButton : public UiViewWithData<Settings> {
public:
    SettingType settingButtonType = SettingType::SoundSwitch;
    FIELDS(SettingsBoolButton, settingButtonType)

protected:
    Toggle& GetToggle() const { return *Ref(Object().Get<Toggle>()); }

    void OnSetData(Settings& settings) override {
        if (const bool* on = settings.gameSettings.Find(settingButtonType)) GetToggle().SetOnSilently(*on);
    }
    void Subscribe() override {
        whileEnabled += GetToggle().ValueChangedEvent.Subscribe(
            [this](bool on) { AppManager::settingsManager->UpdateBoolButtonState(settingButtonType, on); });
    }
};
COMPONENT(SettingsBoolButton)

// The same for a switch that slides. Each flip is logged.
class SliderButton : public SettingsBoolButton {
    void Subscribe() override {
        whileEnabled += GetToggle().ValueChangedEvent.Subscribe(
            [](bool on) { LogInfo("Slider button was pressed, now it is{}", on ? "True" : "False"); });
        SettingsBoolButton::Subscribe();
    }
};
COMPONENT(SliderButton)

// Ties the Toggle of its object to one language.
class SettingsLanguageButton : public UiViewWithData<Settings> {
public:
    Orvalib::Locale localization = Orvalib::Locale::en;
    FIELDS(SettingsLanguageButton, localization)

private:
    Toggle& GetToggle() const { return *Ref(Object().Get<Toggle>()); }

    void OnSetData(Settings& settings) override {
        GetToggle().SetOnSilently(settings.currentLocalization == localization);
    }
    void Subscribe() override {
        whileEnabled +=
            GetToggle().ClickEvent.Subscribe([this] { AppManager::settingsManager->UpdateLocalization(localization); });
    }
};
COMPONENT(SettingsLanguageButton)

}  // namespace UI
