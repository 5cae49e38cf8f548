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
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/views/marks/GameLabels.h"
#include "ui/hud/BaseGameUI.h"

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

// A bubble, with its pivot at its foot, moves away from the edges of the screen. It is whole while the point under its
// foot is on the screen, and leaves with that.
class BubbleOnScreen : public RectComponent {
public:
    Ref<RectTransform> tail;
    bool avoidsCounters = false;  // it comes down below the upper row of the HUD, even if it then covers its thing
    bool neverLeaves = false;     // for what the player has to read: it waits at the edge nearest to its thing
    FIELDS(BubbleOnScreen, tail, avoidsCounters, neverLeaves)

    void OnLateUpdate() override {
        constexpr float margin = 12, counters = 104, buttons = 150, tailRoom = 56;  // units of the interface
        if (!Camera::Main()) return;
        const Screen& screen = Screen::Current();
        const float unit = screen.PixelsPerInterfaceUnit();
        RectTransform& parent = *Ref(RectTransform::Of(*Object().Parent()));
        if (parent.Object().LocalToWorld().right.x <= 0) return;  // it has not begun to unfold

        RectTransform& bubble = Rectangle();
        const Vector2 size = bubble.Size(), foot = Vector2(Object().localPosition) - bubble.nudge;
        const Rect free{parent.LocalPoint(screen.SafeArea().min + Vector2(margin, buttons) * unit),
                        parent.LocalPoint(screen.SafeArea().max - Vector2(margin, counters) * unit)};
        const Vector2 questButton{176, screen.Aspect() < 1 ? 290 : 190};  // with its name, from the upper left
        const Vector2 corner = parent.LocalPoint(
            {screen.SafeArea().min.x + questButton.x * unit, screen.SafeArea().max.y - questButton.y * unit});
        const float left = std::min(foot.y + size.y, free.max.y) > corner.y ? corner.x : free.min.x;
        const float inwards =
            std::max(0.f, left - foot.x + size.x / 2) - std::max(0.f, foot.x + size.x / 2 - free.max.x);
        bubble.nudge.x = neverLeaves ? inwards : std::clamp(inwards, -size.x / 2, size.x / 2 + left - free.min.x);
        if (neverLeaves) bubble.nudge.y = std::max(free.min.y - foot.y, std::min(0.f, free.max.y - foot.y - size.y));
        else if (avoidsCounters) bubble.nudge.y = std::clamp(free.max.y - foot.y - size.y, -size.y - 2 * counters, 0.f);
        const float tailReach = std::max(0.f, size.x / 2 - tailRoom);
        tail->nudge.x = std::clamp(-bubble.nudge.x, -tailReach, tailReach);
        bubble.Place();
    }
};

// A text over the board moves away from the edges of the screen, but no further than its thing: it leaves the screen
// with that.
class TextOnScreen : public RectComponent {
public:
    bool avoidsCounters = false;  // it comes down below the upper row of the HUD
    FIELDS(TextOnScreen, avoidsCounters)

    void OnLateUpdate() override {
        constexpr float margin = 12, counters = 104;  // units of the interface
        const Camera* camera = Camera::Main();
        const Canvas* canvas = Canvas::Around(Object());
        if (!camera || !canvas) return;
        const Screen& screen = Screen::Current();
        const float pixels = screen.PixelsPerInterfaceUnit(), gap = margin * pixels;
        const float unit = canvas->Object().localScale.x, middle = canvas->Object().Position().x;
        const float half = Object().Get<Label>()->PreferredSize(0) * unit / 2;
        const float hiddenLeft = camera->ScreenToWorld(screen.SafeArea().min + gap).x - (middle - half);
        const float hiddenRight = middle + half - camera->ScreenToWorld(screen.SafeArea().max - gap).x;
        RectTransform& text = Rectangle();
        text.nudge.x = std::clamp(std::max(0.f, hiddenLeft) - std::max(0.f, hiddenRight), -half, half) / unit;
        if (avoidsCounters) {
            const float line = text.Size().y * unit, top = text.Object().Position().y - text.nudge.y * unit + line / 2;
            const float free = camera->ScreenToWorld(screen.SafeArea().max - counters * pixels).y;
            text.nudge.y = std::clamp(free - top, -2 * line, 0.f) / unit;
        }
        text.Place();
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

// On a label's canvas. The label fades while a banner shows over fully healed land: the last heal of a level uncovers
// many things at once, and the banner of the win would half cover their labels.
class LabelYieldsToBanner : public Component {
public:
    void OnEnabled() override { Object().Get<CanvasGroup>()->alpha = 1; }

    void OnLateUpdate() override {
        constexpr float fadeTime = 0.2f;
        const UI::BaseGameUI* stageUI = UI::BaseGameUI::Current();
        if (!stageUI || !stageUI->IsMessageShown()) return;
        const TerrainLayer& terrain = *GameManager::current->terrainLayer;
        if (terrain.HealedCellsCount() < terrain.CellsCount()) return;
        float& alpha = Object().Get<CanvasGroup>()->alpha;
        alpha = std::max(0.f, alpha - static_cast<float>(clocks.engineDelta) / fadeTime);
    }
};

COMPONENT(BubbleGivesWay)
COMPONENT(LabelStacker)
COMPONENT(LabelYieldsToBanner)
COMPONENT(InterfaceSizeLimit)
COMPONENT(BubbleOnScreen)
COMPONENT(TextOnScreen)

}  // namespace
}  // namespace Game
