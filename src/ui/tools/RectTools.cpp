#include "ui/tools/RectTools.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"

namespace UI {

Rect RectTools::GetScreenRectInWorldSpace(RectTransform& rectTransform) {
    const auto corners = rectTransform.WorldCorners();
    return {corners[0], corners[2]};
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

}  // namespace UI
