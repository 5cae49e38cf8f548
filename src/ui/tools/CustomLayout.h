#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/RectTransform.h"

namespace UI {

class CustomLayout;

// A child of a CustomLayout. The layout gives it a target, to which it jumps or glides.
class CustomLayoutElement : public RectComponent {
public:
    bool IsIncluded() const { return included; }  // it takes room in the row
    void SetIncluded(bool value);
    bool IsControlled() const { return controlled; }  // false while somebody else moves it
    void SetControlled(bool value);

    void SetPosition(Vector2 position, bool animate);
    Vector3 GetTargetLocalPosition() const { return {targetPosition, 0}; }
    Vector3 GetTargetWorldPosition() const;
    CustomLayout* Layout() const;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;

private:
    void MoveToTarget(bool animate);
    void Validate() const;

    Tween tween;
    Vector2 targetPosition{};
    float measuredScale = 1;  // its width counted so much when it got its target
    bool dirty = false;       // a target came while it was switched off
    bool included = true, controlled = true;
};

// A layout whose children come and go with an animation: when one leaves, the others glide into the gap.
class CustomLayout : public RectComponent {
public:
    int gap = 0;
    float duration = 0.5f;
    Curve easing;
    FIELDS(CustomLayout, gap, duration, easing)

    void MarkDirty() { isDirty = true; }
    void UpdateLayout(bool animate);  // if something has changed
    void ForceUpdate();

    void OnEnabled() override;
    void OnUpdate() override { UpdateLayout(true); }

protected:
    virtual void UpdateLayoutStrategy(const std::vector<CustomLayoutElement*>& includedElements, bool animate) = 0;

private:
    bool isDirty = false;
};

ENUM(HorizontalAlign, Left, Center, Right)
ENUM(VerticalAlign, Top, Middle, Bottom)

class CustomHorizontalLayout : public CustomLayout {
public:
    HorizontalAlign horizontalAlign = HorizontalAlign::Left;
    VerticalAlign verticalAlign = VerticalAlign::Top;
    FIELDS(CustomHorizontalLayout, Inherited<CustomLayout>(*this), horizontalAlign, verticalAlign)

private:
    void UpdateLayoutStrategy(const std::vector<CustomLayoutElement*>& includedElements, bool animate) override;
};

}  // namespace UI
