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

// Lifts a label above the older labels with this component that it would cover, so that all of them can be read.
class LabelStacker : public Component {
public:
    void OnEnabled() override {
        BoardCanvas().localPosition.y = 0;
        Shown().push_back(this);
    }
    void OnDisabled() override { std::erase(Shown(), this); }

    void OnLateUpdate() override {
        const auto older = std::ranges::subrange(Shown().begin(), std::ranges::find(Shown(), this));
        // Each lift passes one older label for good.
        for (std::size_t lifts = 0; lifts < older.size(); ++lifts) {
            const Rect own = TextArea();
            const auto covered =
                std::ranges::find_if(older, [&own](LabelStacker* other) { return other->TextArea().Overlaps(own); });
            if (covered == older.end()) return;
            constexpr float gap = 0.01f;
            BoardCanvas().localPosition.y += (*covered)->TextArea().max.y - own.min.y + gap;
        }
    }

private:
    static std::vector<LabelStacker*>& Shown() { return Frame::Current().Room<std::vector<LabelStacker*>>(); }

    SceneObject& BoardCanvas() const {
        return Canvas::Around(Object().Get<GameLabelView>()->textField->Object())->Object();
    }

    // The world area of the text at its full size, also while the label is still popping up.
    Rect TextArea() const {
        Label& text = *Object().Get<GameLabelView>()->textField;
        const float scale = BoardCanvas().localScale.x;
        const Vector2 middle = text.Object().Position(), size{text.PreferredSize(0), text.PreferredSize(1)};
        return {middle - size * scale / 2.f, middle + size * scale / 2.f};
    }
};

COMPONENT(BubbleGivesWay)
COMPONENT(LabelStacker)
COMPONENT(InterfaceSizeLimit)

}  // namespace
}  // namespace Game
