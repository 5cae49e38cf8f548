#pragma once

#include "engine/ui/PointerRouter.h"

// A value between two limits, shown from the left by a fill and a handle. One that is not interactable is a bar.
class Slider : public PointerHandler {
public:
    float minValue = 0;
    float maxValue = 1;
    bool wholeNumbers = false;
    // Both move across their parent. The fill's own width is its minimum, so that its round ends stay whole.
    Ref<RectTransform> fill, handle;

    // Values are brought within the limits. Only a change raises the event.
    float Value() const { return value; }
    void SetValue(float value);
    void SetValueSilently(float value);
    float NormalizedValue() const { return InverseLerp(minValue, maxValue, value); }
    void SetNormalizedValue(float share) { SetValue(Lerp(minValue, maxValue, share)); }

    Event<float> ValueChangedEvent;

    FIELDS(Slider, Inherited<PointerHandler>(*this), minValue, maxValue, wholeNumbers, Optional(fill), Optional(handle),
           value)

    void OnCreated() override { Show(); }
    void OnLateUpdate() override { Show(); }
    bool OnPress(const Touch&) override { return IsInteractable(); }
    void OnRelease(const Touch& touch, bool click) override;
    bool OnDragStart(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;

private:
    void Show();

    float value = 0;
};
