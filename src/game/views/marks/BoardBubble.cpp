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

// Speech fades away for good once newer speech covers it, so that the last word can always be read, or once its speaker
// has left the screen.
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
        covered = covered || !IsSpeakerOnScreen() ||
                  std::any_of(std::ranges::find(shown, this) + 1, shown.end(),
                              [&own](BubbleGivesWay* newer) { return newer->Area().Overlaps(own); });
        if (!covered) return;
        float& alpha = Object().Get<CanvasGroup>()->alpha;
        alpha = std::max(0.f, alpha - App::GameTime::DeltaTime() / fadeTime);
    }

private:
    bool IsSpeakerOnScreen() const {
        const Camera* camera = Camera::Main();
        return !camera || camera->View().Contains(Canvas::Around(Object())->Object().Position());
    }

    Rect Area() { return Transformed(Rectangle().LocalRect(), Object().LocalToWorld()); }

    static inline std::vector<BubbleGivesWay*> shown;  // the oldest first
    bool covered = false;
};

// Lifts a label above the older labels with this component that it would cover, so that all of them can be read.
class LabelStacker : public Component {
public:
    void OnEnabled() override { Shown().push_back(this); }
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
            const float lift = (*covered)->TextArea().max.y - own.min.y + gap;
            Object().Get<GameEffect>()->absoluteCorrection.y += lift;
            Object().localPosition.y += lift;
        }
    }

private:
    static std::vector<LabelStacker*>& Shown() { return Frame::Current().Room<std::vector<LabelStacker*>>(); }

    // The world area of the text at its full size, also while the label is still popping up.
    Rect TextArea() const {
        Label& text = *Object().Get<GameLabelView>()->textField;
        const float scale = Canvas::Around(text.Object())->Object().localScale.x;
        const Vector2 middle = text.Object().Position(), size{text.PreferredSize(0), text.style.size * 1.1f};
        return {middle - size * scale / 2.f, middle + size * scale / 2.f};
    }
};

COMPONENT(BubbleGivesWay)
COMPONENT(LabelStacker)
COMPONENT(InterfaceSizeLimit)

}  // namespace
}  // namespace Game
