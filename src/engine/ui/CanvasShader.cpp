/*
 * Passes animated fields on to an image's effect in two steps. After the animation,
 * PushValuesToMaterial compares each field with the stored effect; the late update then copies
 * that to the image if anything was marked as changed.
 */
#include "engine/ui/CanvasShader.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/ui/Image.h"

COMPONENT(CanvasShaderShining)
COMPONENT(CanvasShaderWave)

void CanvasShaderProperties::SetValue(Property property, float value) {
    // Compares with the last value taken, not the last one offered: from 0.5, a step to 0.505 is
    // dropped, but one to 0.512 counts.
    if (std::abs(values.*property - value) <= 0.01f) return;
    values.*property = value;
    isDirty = true;
}

void CanvasShaderProperties::OnEnabled() {
    whileEnabled += Frame::Current().AnimatedEvent.Subscribe([this] { PushValuesToMaterial(); });
}

void CanvasShaderProperties::OnLateUpdate() {
    if (!std::exchange(isDirty, false)) return;
    if (Image* image = Object().Get<Image>()) image->effect = values;
}

void CanvasShaderProperties::OnDestroyed() {
    if (Image* image = Object().Get<Image>()) image->effect = {};
}

void CanvasShaderShining::PushValuesToMaterial() {
    SetValue(&Effect::alpha, alpha);
    SetValue(&Effect::edgePosition, edgePosition);
    SetValue(&Effect::edgeWidth, edgeWidth);
}

void CanvasShaderWave::PushValuesToMaterial() {
    SetValue(&Effect::alpha, alpha);
    SetValue(&Effect::frequency, frequency);
    SetValue(&Effect::onOff, onOff);
    SetValue(&Effect::speed, speed);
    SetValue(&Effect::amplitude, amplitude);
}
