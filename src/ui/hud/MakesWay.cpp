#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/effects/UiViewEffect.h"

namespace UI {
namespace {

// Holds the views that stand right above a button on a wide screen, and moves them while an arrow or a bubble is there.
class MakesWay : public Component {
public:
    Ref<UiViewEffect> below;
    Vector2 way{0, 152};
    FIELDS(MakesWay, below, way)

    void OnUpdate() override {
        constexpr float seconds = 0.17f;
        const Vector2 screen = Canvas::ScreenSize();
        const bool inTheWay =
            screen.x >= screen.y && below->IsActiveInTree() && (below->ArrowPointer() || below->HasTooltip());
        const float step = static_cast<float>(clocks.realDelta) / seconds;
        share = std::clamp(share + (inTheWay ? step : -step), 0.f, 1.f);
        RectTransform::Require(Object()).nudge = way * share;
    }

private:
    float share = 0;
};

COMPONENT(MakesWay)

}  // namespace
}  // namespace UI
