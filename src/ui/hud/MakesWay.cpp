#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "ui/effects/UiViewEffect.h"

namespace UI {
namespace {

// Holds views that stand right above some buttons, and moves them while an arrow or a bubble is there. On an upright
// screen bubbles hang beside their buttons.
class MakesWay : public Component {
public:
    std::vector<Ref<UiViewEffect>> below;
    Vector2 across{}, upright{};  // how far it moves them on a screen of that shape
    FIELDS(MakesWay, below, across, upright)

    void OnUpdate() override {
        constexpr float seconds = 0.17f;
        const Vector2 screen = Canvas::ScreenSize();
        const bool isUpright = screen.x < screen.y;
        const bool inTheWay = std::ranges::any_of(below, [&](const Ref<UiViewEffect>& button) {
            return button->IsActiveInTree() && (button->ArrowPointer() || (button->HasTooltip() && !isUpright));
        });
        const float step = static_cast<float>(clocks.realDelta) / seconds;
        share = std::clamp(share + (inTheWay ? step : -step), 0.f, 1.f);
        RectTransform::Require(Object()).nudge = (isUpright ? upright : across) * share;
    }

private:
    float share = 0;
};

COMPONENT(MakesWay)

}  // namespace
}  // namespace UI
