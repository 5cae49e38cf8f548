#include <algorithm>

#include "app/GameTime.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/RectTransform.h"
#include "game/core/view/ViewComponent.h"
#include "game/views/marks/GameLabels.h"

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

// Speech fades away for good once newer speech covers it or its speaker, or it covers a newer speaker, so that the last
// word can always be read and its speaker seen; also once its speaker has left the screen.
class BubbleGivesWay : public RectComponent {
public:
    bool never = false;  // it is what the player has to read: all other speech gives way to it, also newer
    FIELDS(BubbleGivesWay, never)

    void OnEnabled() override {
        covered = false;
        Object().Get<CanvasGroup>()->alpha = 1;
        shown.insert(never ? shown.end() : std::ranges::find(shown, true, &BubbleGivesWay::never), this);
    }
    void OnDisabled() override { std::erase(shown, this); }

    void OnLateUpdate() override {
        constexpr float fadeTime = 0.12f;
        if (never) return;
        covered = covered || !IsSpeakerOnScreen() ||
                  std::any_of(std::ranges::find(shown, this) + 1, shown.end(),
                              [this](BubbleGivesWay* newer) { return Disturbs(*newer); });
        if (!covered) return;
        float& alpha = Object().Get<CanvasGroup>()->alpha;
        alpha = std::max(0.f, alpha - App::GameTime::DeltaTime() / fadeTime);
    }

private:
    bool IsSpeakerOnScreen() const {
        const Camera* camera = Camera::Main();
        return !camera || camera->View().Contains(Canvas::Around(Object())->Object().Position());
    }

    bool Disturbs(BubbleGivesWay& other) {
        const Rect own = Area(), its = other.Area();
        return own.Overlaps(its) || own.Overlaps(other.Speaker()) || its.Overlaps(Speaker());
    }

    Rect Area() { return Transformed(Rectangle().LocalRect(), Object().LocalToWorld()); }

    // Over a mere cell there is only the bubble.
    Rect Speaker() {
        const GameEntity* speaker = Object().GetInParents<GameEffect>()->Target();
        return speaker && speaker->view ? speaker->view->GetBounds() : Area();
    }

    static inline std::vector<BubbleGivesWay*> shown;  // the oldest first, and at the end those that never give way
    bool covered = false;
};

COMPONENT(BubbleGivesWay)
COMPONENT(InterfaceSizeLimit)

}  // namespace
}  // namespace Game
