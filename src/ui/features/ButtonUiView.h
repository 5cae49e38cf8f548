#pragma once

#include "engine/ui/Button.h"
#include "game/data/SfxFwd.h"
#include "ui/elements/UiElement.h"

namespace UI {

// Gives the Button of its object a sound, and reports its clicks to the analytics when it has a name for them. All
// buttons of the kit have one.
class ButtonUiView : public UiElementFeature {
public:
    ButtonUiView();

    std::string customAnalyticsName;
    Game::Sfx buttonSound;
    bool playSound = true;

    FIELDS(ButtonUiView, customAnalyticsName, buttonSound, playSound)

    Event<> ClickEvent;

    Button& GetButton() const { return *Ref(Object().Get<Button>()); }
    bool Interactable() const { return GetButton().interactable; }
    void SetInteractable(bool value) { GetButton().interactable = value; }
    void SetFlareActive(bool value);
    void PlayClickSound() const;

protected:
    virtual std::string AnalyticsName() const { return customAnalyticsName; }
    void Init() override;

private:
    void OnClick();
};

}  // namespace UI
