#include "ui/effects/UiArrow.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/tools/RectTools.h"

namespace UI {

namespace {

// On a button that has words above it, as on a card.
class ArrowFromBelow : public Component {};
COMPONENT(ArrowFromBelow)

}  // namespace

COMPONENT(UiArrow)

void UiArrow::OnLateUpdate() {
    constexpr float roomNeeded = 170;
    RectTransform* target = RectTransform::Of(*Object().Parent());
    if (!target) return;
    const bool fromBelow =
        target->Object().Get<ArrowFromBelow>() || target->WorldCorners()[1].y + roomNeeded > Canvas::ScreenSize().y / 2;
    RectTools::PinToParent(RectTransform::Require(Object()), {0.5f, fromBelow ? 0 : 1});
    Object().localScale.y = fromBelow ? -1 : 1;
    if (!words) return;
    words->Object().localScale.y = Object().localScale.y;
    words->RebuildLayout();  // in its first frame it has not yet the width of its text
    RectTools::KeepOnScreen(*words);
}

}  // namespace UI
