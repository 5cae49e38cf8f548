#include "ui/tools/CustomLayout.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(CustomLayoutElement)
COMPONENT(CustomHorizontalLayout)

CustomLayout* CustomLayoutElement::Layout() const { return Object().Parent()->Get<CustomLayout>(); }

Vector3 CustomLayoutElement::GetTargetWorldPosition() const {
    return Object().Parent()->LocalToWorld().Point(GetTargetLocalPosition());
}

void CustomLayoutElement::SetIncluded(bool value) {
    included = value;
    Validate();
}

void CustomLayoutElement::SetControlled(bool value) {
    controlled = value;
    if (!controlled) tween.Kill();
    Validate();
}

void CustomLayoutElement::SetPosition(Vector2 position, bool animate) {
    targetPosition = position;
    measuredScale = Object().localScale.x;
    if (!controlled) return;
    if (Object().IsActiveInTree()) MoveToTarget(animate);
    else dirty = true;
}

void CustomLayoutElement::MoveToTarget(bool animate) {
    dirty = false;
    tween.Kill();
    Rectangle().Place();  // from here on, moving the object moves the anchored position by as much
    const CustomLayout* layout = Layout();
    if (animate && layout)
        tween = Tween::LocalMove(Object(), GetTargetLocalPosition(), layout->duration).SetEase(layout->easing);
    else Object().localPosition = GetTargetLocalPosition();
}

void CustomLayoutElement::Validate() const {
    if (CustomLayout* layout = Layout()) layout->MarkDirty();
}

void CustomLayoutElement::OnEnabled() {
    if (dirty && controlled) MoveToTarget(false);
    Validate();
}

void CustomLayoutElement::OnDisabled() {
    tween.Kill();
    Validate();
}

// One that was measured in the middle of a pop gets its room when it has its full size.
void CustomLayoutElement::OnUpdate() {
    if (measuredScale == 1 || Object().localScale.x != 1) return;
    measuredScale = 1;
    Validate();
}

void CustomLayout::OnEnabled() {
    whileEnabled += Rectangle().SizeChangedEvent.Subscribe([this] { ForceUpdate(); });
    ForceUpdate();
}

void CustomLayout::ForceUpdate() {
    isDirty = true;
    UpdateLayout(false);
}

void CustomLayout::UpdateLayout(bool animate) {
    if (!std::exchange(isDirty, false)) return;
    std::vector<CustomLayoutElement*> includedElements;
    for (const auto& child : Object().Children()) {
        auto* element = child->Get<CustomLayoutElement>();
        if (element && child->IsActive() && element->IsIncluded()) includedElements.push_back(element);
    }
    UpdateLayoutStrategy(includedElements, animate);
}

void CustomHorizontalLayout::UpdateLayoutStrategy(const std::vector<CustomLayoutElement*>& includedElements,
                                                  bool animate) {
    const auto sizeOf = [](const CustomLayoutElement* element) {
        return element->Rectangle().Size() * Vector2(element->Object().localScale);
    };
    float rowWidth = -gap;
    for (const CustomLayoutElement* element : includedElements) rowWidth += sizeOf(element).x + gap;

    const Rect room = Rectangle().LocalRect();
    const Vector2 share{static_cast<int>(horizontalAlign) / 2.f, 1 - static_cast<int>(verticalAlign) / 2.f};
    float left = room.min.x + (room.Size().x - rowWidth) * share.x;
    for (CustomLayoutElement* element : includedElements) {
        const Vector2 size = sizeOf(element);
        const float bottom = room.min.y + (room.Size().y - size.y) * share.y;
        element->SetPosition(Vector2(left, bottom) + size * element->Rectangle().pivot, animate);
        left += size.x + gap;
    }
}

}  // namespace UI
