#include <algorithm>

#include "app/GameTime.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"

namespace Game {
namespace {

// On a canvas over the board: it is never shown larger than the interface, however near the camera is.
class InterfaceSizeLimit : public Component {
public:
    float scale = 0.011785f;  // seen from afar
    FIELDS(InterfaceSizeLimit, scale)

    void OnEnabled() override { OnLateUpdate(); }
    void OnLateUpdate() override {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        const float largest = Screen::Current().PixelsPerInterfaceUnit() / camera->PixelsPerUnit();
        Object().localScale = Vector3(std::min(scale, largest));
    }
};

// A bubble over the board, with its pivot at its foot, moves away from the edges of the screen. It stays with what it
// points at, so it leaves the screen when that does.
class BubbleOnScreen : public RectComponent {
public:
    Ref<RectTransform> tail;
    bool avoidsCounters = false;  // it comes down below the upper row of the HUD, even if it then covers its thing
    FIELDS(BubbleOnScreen, tail, avoidsCounters)

    void OnLateUpdate() override {
        constexpr float margin = 12, counters = 104, tailRoom = 56;  // units of the interface
        const Camera* camera = Camera::Main();
        if (!camera) return;
        const Screen& screen = Screen::Current();
        const float unit = screen.PixelsPerInterfaceUnit();
        const Rect room{camera->ScreenToWorld(screen.SafeArea().min + margin * unit),
                        camera->ScreenToWorld(screen.SafeArea().max - Vector2(margin, counters) * unit)};
        const Affine parent = Object().Parent()->LocalToWorld();
        if (parent.right.x <= 0) return;  // it has not begun to unfold

        RectTransform& bubble = Rectangle();
        const Vector2 size = bubble.Size(), foot = Vector2(Object().localPosition) - bubble.nudge;
        const Rect free = Transformed(room, parent.Inverse());
        const float inwards =
            std::max(0.f, free.min.x - foot.x + size.x / 2) - std::max(0.f, foot.x + size.x / 2 - free.max.x);
        const float reach = std::max(0.f, size.x / 2 - tailRoom);
        bubble.nudge.x = std::clamp(inwards, -reach, reach);
        if (avoidsCounters) bubble.nudge.y = std::clamp(free.max.y - foot.y - size.y, -size.y - 2 * counters, 0.f);
        tail->nudge.x = -bubble.nudge.x;
        bubble.Place();
    }
};

// Speech fades away for good once newer speech covers it, so that the last word can always be read.
class BubbleGivesWay : public RectComponent {
public:
    void OnEnabled() override {
        covered = false;
        Object().Get<CanvasGroup>()->alpha = 1;
        shown.push_back(this);
    }
    void OnDisabled() override { std::erase(shown, this); }

    void OnLateUpdate() override {
        constexpr float fadeTime = 0.12f;
        const Rect own = Area();
        covered = covered || std::any_of(std::ranges::find(shown, this) + 1, shown.end(),
                                         [&own](BubbleGivesWay* newer) { return newer->Area().Overlaps(own); });
        if (!covered) return;
        float& alpha = Object().Get<CanvasGroup>()->alpha;
        alpha = std::max(0.f, alpha - App::GameTime::DeltaTime() / fadeTime);
    }

private:
    Rect Area() { return Transformed(Rectangle().LocalRect(), Object().LocalToWorld()); }

    static inline std::vector<BubbleGivesWay*> shown;  // the oldest first
    bool covered = false;
};

COMPONENT(BubbleGivesWay)
COMPONENT(InterfaceSizeLimit)
COMPONENT(BubbleOnScreen)

}  // namespace
}  // namespace Game
