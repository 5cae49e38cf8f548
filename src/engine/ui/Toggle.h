#pragma once

#include "engine/ui/Button.h"

// A button that is on or off: a switch, a check box, or, in a group, a tab.
class Toggle : public Button {
public:
    Ref<SceneObject> whenOn, whenOff;  // each is active in its state
    Ref<RectTransform> knob;           // slides along its parent, to the right for on
    // The toggles with the same group exclude each other; they lie below it. A tap does not switch one of them off.
    Ref<SceneObject> group;

    // Only a change raises the event.
    bool IsOn() const { return isOn; }
    void SetOn(bool on);
    void SetOnSilently(bool on);

    Event<bool> ValueChangedEvent;

    FIELDS(Toggle, isOn, Inherited<Button>(*this), Optional(whenOn), Optional(whenOff), Optional(knob), Optional(group))

    void OnEnabled() override;
    void OnLateUpdate() override;

private:
    void OnClick() override { SetOn(!isOn || group); }
    void Switch(bool on, bool silently);
    void ShowValue(float knobStep);

    bool isOn = false;
};
