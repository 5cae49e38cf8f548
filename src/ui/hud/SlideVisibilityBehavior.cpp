#include "ui/hud/SlideVisibilityBehavior.h"

#include "engine/ui/Canvas.h"
#include "game/data/AnimationsConfig.h"
#include "ui/tools/CustomLayout.h"
#include "ui/tools/RectTools.h"

namespace UI {

// Captions, badges and shadows reach beyond the rectangle of a view.
static constexpr float overhang = 48;

Vector2 SlideUtils::GetSlideOffset(Vector2 viewSize, Vector2 viewCenter, Vector2 screenSize) {
    if (glm::length(viewCenter) < 0.001f) return {};
    const Vector2 distance = glm::max(glm::abs(viewCenter), 0.0001f);
    const Vector2 factors = (screenSize + viewSize) / 2.f / distance - 1.f;
    return viewCenter * std::max(0.f, std::min(factors.x, factors.y));
}

SlideVisibilityBehavior::SlideVisibilityBehavior(BaseHudView& view)
    : view(&view), layoutElement(view.Object().Get<CustomLayoutElement>()) {}

Vector2 SlideVisibilityBehavior::ShownWorldPosition() const {
    Rectangle().Place();
    const SceneObject& object = view->Object();
    return object.Parent()->LocalToWorld().Point(Vector2(object.localPosition) - Rectangle().nudge);
}

Vector2 SlideVisibilityBehavior::WayOut() const {
    const Rect now = RectTools::GetScreenRectInWorldSpace(Rectangle());
    const Vector2 center = now.Center() + ShownWorldPosition() - Vector2(view->Object().Position());
    return SlideUtils::GetSlideOffset(now.Size() + 2 * overhang, center, Canvas::ScreenSize());
}

void SlideVisibilityBehavior::MoveTo(float share) {
    away = share;
    Rectangle().nudge = view->Object().Parent()->LocalToWorld().Inverse().Direction(WayOut() * away);
}

void SlideVisibilityBehavior::PreparePlay(bool appear, bool changeVisible) {
    isAppeared = appear;
    needChangeVisible = changeVisible;
    if (appear && changeVisible) view->SetVisible(true);
    if (!layoutElement) return;
    layoutElement->SetControlled(false);
    layoutElement->SetIncluded(appear);
}

Routine SlideVisibilityBehavior::Play(bool instantly, bool delay) {
    const Game::HUDHideAnimationConfig config = Game::AnimationsConfig::Current().HUDHideAnimation;
    if (layoutElement && layoutElement->Layout()) {
        layoutElement->Layout()->UpdateLayout(!instantly);
        if (isAppeared)
            view->Object().localPosition = layoutElement->GetTargetLocalPosition() + Vector3(Rectangle().nudge, 0);
    }
    if (!instantly && isAppeared && delay) co_await RealSeconds(config.duration);

    const float from = away;
    for (const RealMoment start = clocks.real; !instantly && clocks.real - start < config.duration;) {
        const auto share = static_cast<float>((clocks.real - start) / config.duration);
        // Showing runs its curve backwards.
        MoveTo(isAppeared ? from * config.showEasing.Evaluate(1 - share)
                          : LerpUnclamped(from, 1.f, config.hideEasing.Evaluate(share)));
        co_await NextFrame();
    }
    MoveTo(isAppeared ? 0 : 1);
    if (!isAppeared && needChangeVisible) view->SetVisible(false);
    if (layoutElement) layoutElement->SetControlled(true);
}

}  // namespace UI
