#pragma once

#include "engine/ui/RectTransform.h"
#include "ui/hud/BaseHudView.h"

namespace UI {

class CustomLayoutElement;

namespace SlideUtils {
// The way from a point straight away from the middle of the screen, until a view of this size has just left it.
// Points count from the middle of the screen; one that lies there does not move.
Vector2 GetSlideOffset(Vector2 viewSize, Vector2 viewCenter, Vector2 screenSize);
}  // namespace SlideUtils

// Takes one view of the HUD off the screen and brings it back, on real time. It moves the view by its nudge, so the
// shown place follows the shape of the screen. A view in a CustomLayout leaves its row meanwhile, and the row closes
// up.
class SlideVisibilityBehavior {
public:
    explicit SlideVisibilityBehavior(BaseHudView& view);

    BaseHudView& View() const { return *view; }
    bool IsAppeared() const { return isAppeared; }  // where it is, or is going

    // The current world position of its pivot, which counts as the shown one.
    Vector2 ShownWorldPosition() const;
    Vector2 ShownAnchoredPosition() const { return Rectangle().anchoredPosition; }
    Vector2 HiddenWorldPosition() const { return ShownWorldPosition() + WayOut(); }

    // All views of one play are prepared before any of them moves. With `changeVisible` the view is switched on
    // before it comes and off when it has gone.
    void PreparePlay(bool appear, bool changeVisible);
    // Slides from where it is. With `delay`, an appearing view first waits for those that leave.
    Routine Play(bool instantly, bool delay);

    RoutineRef sliding;

private:
    RectTransform& Rectangle() const { return RectTransform::Require(view->Object()); }
    Vector2 WayOut() const;  // in the world
    void MoveTo(float share);

    Ref<BaseHudView> view;
    Ref<CustomLayoutElement> layoutElement;
    bool isAppeared = true;
    bool needChangeVisible = false;
    float away = 0;  // 0 at its place, 1 off the screen
};

}  // namespace UI
