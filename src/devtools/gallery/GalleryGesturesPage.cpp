/*
 * The page listens to the recognised gestures and writes the latest one into a single label, each
 * report replacing the one before. Taps also start a ripple, and a long tap in the making fills a
 * dial. The dial has no state of its own: any share above 0 shows it and a share of 0 hides it.
 */
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace {

// Names each gesture on the board as it is recognised.
class GalleryGesturesPage : public Component {
public:
    Ref<Label> report;
    Ref<Image> ring, progress;

    FIELDS(GalleryGesturesPage, report, ring, progress)

    void OnEnabled() override {
        TouchInput& input = TouchInput::Current();
        whileEnabled += input.ClickEvent.Subscribe([this](Vector2 point, bool doubleClick, bool longTap) {
            // A double tap is tested first, so it wins if both flags are set.
            Report("{}", doubleClick ? "Double tap" : longTap ? "Long tap" : "Tap");
            Ripple(point);
        });
        whileEnabled += input.LongTapProgressEvent.Subscribe([this](float share) { ShowProgress(share); });
        // A drag, a pinch or a lifted finger ends the wait for a long tap, so each of them puts
        // the dial away.
        whileEnabled += input.DragStartEvent.Subscribe([this](Vector2, bool) { ShowProgress(0); });
        whileEnabled += input.PinchStartEvent.Subscribe([this](Vector2) { ShowProgress(0); });
        whileEnabled += input.FingerUpEvent.Subscribe([this] { ShowProgress(0); });
        whileEnabled += input.DragUpdateEvent.Subscribe([this](Vector2 start, Vector2 point, Vector2) {
            // The distance is measured from where the drag began, not from the last update.
            Report("Drag by {:.0f}, {:.0f}", point.x - start.x, point.y - start.y);
        });
        whileEnabled += input.DragStopEvent.Subscribe(
            [this](Vector2, Vector2 momentum) { Report("Let go at {:.0f} pixels a second", glm::length(momentum)); });
        whileEnabled +=
            input.PinchUpdateEvent.Subscribe([this](Vector2, float spread) { Report("Pinch to {:.2f}", spread); });
        whileEnabled += input.WheelEvent.Subscribe([this](Vector2, float notches) { Report("Wheel {:+}", notches); });
    }

private:
    template <class... Args>
    void Report(fmt::format_string<Args...> format, Args&&... args) const {
        report->SetText(fmt::format(format, std::forward<Args>(args)...));
    }

    static void PutAt(SceneObject& object, Vector2 screenPoint) {
        object.SetPosition({Canvas::Around(object)->ScreenToWorld(screenPoint), 0});
    }

    void Ripple(Vector2 point) const {
        PutAt(ring->Object(), point);
        // A second tap within 0.4 seconds would otherwise leave two tweens writing the same scale
        // and alpha.
        Tween::KillAll(*ring);
        // The ring ends at full size with alpha 0, so it needs no switching off.
        Tween::Value(*ring, 0.f, 1.f, 0.4f, [&image = *ring](float share) {
            image.Object().localScale = Vector3(share);
            image.color.a = 1 - share;
        });
    }

    void ShowProgress(float share) const {
        // The dial is the parent of the filled image, so both move and hide together.
        SceneObject& dial = *progress->Object().Parent();
        dial.SetActive(share > 0);
        // The offset is in canvas units, so it is turned into pixels before the sum: at 2 pixels a
        // unit, the dial is 180 pixels above the pointer.
        PutAt(dial, Input::Current().PointerPosition() + Vector2(0, 90 * Canvas::PixelsPerUnit()));
        progress->fillAmount = share;
    }
};
COMPONENT(GalleryGesturesPage)

}  // namespace
