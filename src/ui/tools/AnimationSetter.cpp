#include "ui/tools/AnimationSetter.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/hud/BaseGameUI.h"

namespace UI {

COMPONENT(AnimationSetter)

Tween AnimationSetter::Play() {
    const BaseGameUI* stageUI = BaseGameUI::Current();
    const auto views = stageUI ? stageUI->hud->GetHudViews(VaryPointSource) : std::vector<BaseHudView*>();
    if (views.empty()) return {};
    RectTransform& target = views.front()->Rectangle();
    RectTransform& element = *uiElementTransform;

    const Vector2 shownAt = target.ScreenPoint(target.LocalRect().Center() - target.nudge);
    const Vector2 way = element.LocalPoint(shownAt) * Vector2(element.Object().localScale);
    const Vector2 ownPlace = element.anchoredPosition, ownSize = element.sizeDelta;
    const Vector2 endSize = !fitSizeInTheEnd ? ownSize : overrideSize == Vector2() ? target.Size() : overrideSize;
    const auto show = [=, this, &element](float share) {
        const Vector2 along{curveX.Evaluate(share), curveY.Evaluate(share)};
        element.anchoredPosition = ownPlace + way * (startPointIsVariative ? 1.f - along : along);
        element.sizeDelta = Lerp(ownSize, endSize, share);
        if (fade) Ref(element.Object().Get<CanvasGroup>())->alpha = startPointIsVariative ? share : 1 - share;
    };
    show(0);
    return Tween::Value(*this, 0.f, 1.f, duration, show).SetEase(Ease::Linear);
}

}  // namespace UI
