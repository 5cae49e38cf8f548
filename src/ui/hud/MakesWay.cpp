#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/effects/UiViewEffect.h"

namespace UI {
namespace {

// Holds the views that stand right above a button on a wide screen, and lifts them while an arrow or a bubble is there.
class MakesWay : public Component {
public:
    Ref<UiViewEffect> below;
    FIELDS(MakesWay, below)

    void OnUpdate() override {
        constexpr float height = 152, speed = 900;
        const Vector2 screen = Canvas::ScreenSize();
        const bool inTheWay =
            screen.x >= screen.y && below->IsActiveInTree() && (below->ArrowPointer() || below->HasTooltip());
        float& lift = RectTransform::Require(Object()).nudge.y;
        lift = std::clamp(lift + (inTheWay ? speed : -speed) * static_cast<float>(clocks.realDelta), 0.f, height);
    }
};

COMPONENT(MakesWay)

}  // namespace
}  // namespace UI
