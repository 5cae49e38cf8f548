#include "engine/ui/Toggle.h"

#include "engine/core/ComponentClass.h"

COMPONENT(Toggle)

static constexpr float slideSeconds = 0.12f;

void Toggle::SetOn(bool on) { Switch(on, false); }
void Toggle::SetOnSilently(bool on) { Switch(on, true); }

void Toggle::Switch(bool on, bool silently) {
    if (std::exchange(isOn, on) == on) return;
    ShowValue(0);
    if (on && group)
        for (Toggle* other : group->GetInTree<Toggle>(SceneObject::Inactive::Include))
            if (other != this && other->group == group) other->Switch(false, silently);
    if (!silently) ValueChangedEvent.Raise(on);
}

void Toggle::OnEnabled() {
    Button::OnEnabled();
    ShowValue(1);
}

void Toggle::OnLateUpdate() {
    Button::OnLateUpdate();
    ShowValue(static_cast<float>(clocks.realDelta) / slideSeconds);
}

void Toggle::ShowValue(float knobStep) {
    if (whenOn && whenOn->IsActive() != isOn) whenOn->SetActive(isOn);
    if (whenOff && whenOff->IsActive() == isOn) whenOff->SetActive(!isOn);
    if (knob) knob->anchors.min.x = knob->anchors.max.x = MoveTowards(knob->anchors.min.x, isOn ? 1.f : 0.f, knobStep);
}
