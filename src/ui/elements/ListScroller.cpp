#include "ui/elements/ListScroller.h"

#include "engine/animation/Tween.h"

namespace UI {

void BaseListScroller::OnEnabled() {
    whileEnabled += scrollRect->ScrolledEvent.Subscribe([this](Vector2) { UpdateRenderers(); });
    whileEnabled += scrollRect->Viewport().SizeChangedEvent.Subscribe([this] { UpdateRenderers(); });
    whileEnabled += scrollRect->DragBeginEvent.Subscribe([this] { Tween::KillAll(Content()); });
}

Vector2 BaseListScroller::GetPosition(int index) {
    return {horizontalPadding + horizontalMarginLeft + (RendererSize().x + gap) * index, verticalPadding};
}

BaseListScroller::Range BaseListScroller::VisibleRange(int count) {
    const float width = RendererSize().x, step = width + gap;
    const float left = -ContentPosition().x - GetPosition(0).x;
    const int first = static_cast<int>(std::floor((left - width) / step)) + 1;
    const int end = static_cast<int>(std::ceil((left + ViewportSize().x) / step));
    return {std::clamp(first, 0, count), std::clamp(end, 0, count)};
}

void BaseListScroller::SizeContent(int count) {
    Content().SetSize(0, GetPosition(count).x - gap + horizontalPadding + horizontalMarginRight);
    Content().SetSize(1, RendererSize().y + 2 * verticalPadding);
}

void BaseListScroller::Place(SceneObject& renderer, int index) {
    RectTransform& rectangle = RectTransform::Require(renderer);
    rectangle.anchors = {{0, 0}, {0, 0}};
    rectangle.anchoredPosition = GetPosition(index) + rectangle.sizeDelta * rectangle.pivot;
}

void BaseListScroller::ScrollTo(int index, bool animate) {
    const float centred = (ViewportSize().x - RendererSize().x) / 2 - GetPosition(index).x;
    DoScroll(std::min(std::max(centred, ViewportSize().x - ContentSize().x), 0.f), animate);
}

void BaseListScroller::ResetScroll() { DoScroll(0, false); }

// Across the whole content takes a second.
void BaseListScroller::DoScroll(float x, bool animate) {
    RectTransform& content = Content();
    scrollRect->StopMovement();
    Tween::KillAll(content);
    if (!animate) {
        content.anchoredPosition.x = x;
        return UpdateRenderers();
    }
    const float share = std::abs(content.anchoredPosition.x - x) / std::max(ContentSize().x, 1.f);
    Tween::Field(content, content.anchoredPosition.x, x, std::max(share, MIN_SCROLL_SPEED));
}

}  // namespace UI
