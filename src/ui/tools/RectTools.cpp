#include "ui/tools/RectTools.h"

#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"

namespace UI {

Rect RectTools::GetScreenRectInWorldSpace(RectTransform& rectTransform) {
    const auto corners = rectTransform.WorldCorners();
    return {corners[0], corners[2]};
}

void RectTools::PinToParent(RectTransform& rectangle, Vector2 point) {
    rectangle.anchors = {point, point};
    rectangle.Place();
    rectangle.anchoredPosition = {};
    rectangle.Place();
}

void RectTools::KeepOnScreen(RectTransform& rectangle, float padding) {
    rectangle.nudge.x = 0;
    const float left = rectangle.ScreenPoint(rectangle.LocalRect().min).x / Canvas::PixelsPerUnit();
    const float right = rectangle.ScreenPoint(rectangle.LocalRect().max).x / Canvas::PixelsPerUnit();
    const Rect safe = Screen::Current().SafeArea();
    rectangle.nudge.x = std::max(0.f, safe.min.x / Canvas::PixelsPerUnit() + padding - left) -
                        std::max(0.f, right + padding - safe.max.x / Canvas::PixelsPerUnit());
}

std::optional<Vector2> ScrollUtils::GetHorizontalScrollPosition(const ScrollView& scrollView,
                                                                const SceneObject* target) {
    const RectTransform* rectangle = target ? RectTransform::Of(*target) : nullptr;
    RectTransform* content = scrollView.content.Get();
    if (!rectangle || !content || !IsWithin(*target, content->Object())) return {};
    content->RebuildLayout();
    Canvases::Current().LayOutNow();

    float inContent = 0;
    for (; target != &content->Object(); target = target->Parent()) inContent += target->localPosition.x;
    const float view = scrollView.Viewport().Size().x;
    const float centred = (view - rectangle->Size().x) / 2 - inContent, least = view - content->Size().x;
    return Vector2(centred < least ? least : std::min(centred, 0.f), content->Object().localPosition.y);
}

Vector2 ScrollUtils::GetCenteredPosition(const ScrollView& scrollView, RectTransform& target) {
    RectTransform& content = *scrollView.content;
    content.RebuildLayout();
    const auto corners = target.WorldCorners();
    const RectTransform& view = scrollView.Viewport();
    const Vector2 middle = view.Object().LocalToWorld().Inverse().Point((corners[0] + corners[2]) / 2.f);
    const Rect range = scrollView.Range();
    return glm::clamp(content.anchoredPosition + view.LocalRect().Center() - middle, range.min, range.max);
}

Vector2 ScrollUtils::GetRevealingPosition(const ScrollView& scrollView, RectTransform& target, float margin) {
    const RectTransform& view = scrollView.Viewport();
    const auto corners = target.WorldCorners();
    const Rect seen = view.LocalRect(), range = scrollView.Range();
    const Vector2 lowerLeft = view.Object().LocalToWorld().Inverse().Point(corners[0]) - margin,
                  upperRight = view.Object().LocalToWorld().Inverse().Point(corners[2]) + margin;
    const Vector2 way = glm::max(seen.min - lowerLeft, 0.f) + glm::min(seen.max - upperRight, 0.f);
    return glm::clamp(scrollView.content->anchoredPosition + way, range.min, range.max);
}

}  // namespace UI
