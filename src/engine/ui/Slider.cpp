#include "engine/ui/Slider.h"

#include "engine/core/ComponentClass.h"

COMPONENT(Slider)

void Slider::SetValue(float wanted) {
    const float before = value;
    SetValueSilently(wanted);
    if (value != before) ValueChangedEvent.Raise(value);
}

void Slider::SetValueSilently(float wanted) {
    if (std::isnan(wanted)) wanted = minValue;  // 0 of 0 done
    value = std::max(minValue, std::min(wholeNumbers ? std::nearbyint(wanted) : wanted, maxValue));
    Show();
}

void Slider::Show() {
    const float share = NormalizedValue();
    if (handle) handle->anchors.min.x = handle->anchors.max.x = share;
    if (!fill) return;
    fill->anchors.min.x = 0;
    fill->anchors.max.x = share;
    if (fill->Object().IsActive() != (share > 0)) fill->Object().SetActive(share > 0);
}

void Slider::OnRelease(const Touch& touch, bool click) {
    if (click) OnDrag(touch);
}

// Up and down belongs to the list that it may stand in.
bool Slider::OnDragStart(const Touch& touch) {
    const Vector2 way = glm::abs(touch.position - touch.start);
    return IsInteractable() && way.x >= way.y;
}

void Slider::OnDrag(const Touch& touch) {
    if (!IsInteractable()) return;
    const RectTransform* moving = handle ? handle.Get() : fill.Get();
    RectTransform& track = moving ? RectTransform::Require(*moving->Object().Parent()) : Rectangle();
    const Rect rect = track.LocalRect();
    SetNormalizedValue(InverseLerp(rect.min.x, rect.max.x, track.LocalPoint(touch.position).x));
}
