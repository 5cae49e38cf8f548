#pragma once

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/render/Painter.h"

// Lets a clip drive an effect on the image of its object: the clip writes plain fields, and what has changed noticeably
// reaches the image once in a frame, after the updates.
class CanvasShaderProperties : public Component {
public:
    using Property = float Effect::*;

    // Changes of at most 0.01 are held back until they add up to more.
    void SetValue(Property property, float value);
    virtual void PushValuesToMaterial() = 0;

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

protected:
    explicit CanvasShaderProperties(Effect::Kind kind) : values{kind} {}

private:
    Effect values;
    bool isDirty = false;
};

// A band of light that crosses the image as its position goes from 0 to 1.
class CanvasShaderShining : public CanvasShaderProperties {
public:
    CanvasShaderShining() : CanvasShaderProperties(Effect::Kind::Shining) {}

    float alpha = 0, edgePosition = 0.88f, edgeWidth = 2;

    void PushValuesToMaterial() override;
    FIELDS(CanvasShaderShining, alpha, edgePosition, edgeWidth)
};

// The image flutters like a flag.
class CanvasShaderWave : public CanvasShaderProperties {
public:
    CanvasShaderWave() : CanvasShaderProperties(Effect::Kind::Wave) {}

    float alpha = 0, frequency = 16, onOff = 1, speed = 12, amplitude = 0.1f;

    void PushValuesToMaterial() override;
    FIELDS(CanvasShaderWave, alpha, frequency, onOff, speed, amplitude)
};
