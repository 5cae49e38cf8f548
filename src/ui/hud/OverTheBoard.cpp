// What is written over the board keeps clear of the HUD.
#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;

namespace UI {
namespace {

// In pixels of the screen. Without a HUD, as in the gallery, all of the safe area is free.
struct RoomOverBoard {
    Rect free = Screen::Current().SafeArea();
    Vector2 questButton{free.min.x, free.max.y};  // the lower right corner of the button in the upper left one

    static RoomOverBoard Current() {
        const BaseGameUI* stageUI = BaseGameUI::Current();
        if (!stageUI) return {};
        RectTransform &free = *stageUI->hud->freeOfButtons, &quests = *stageUI->hud->questButton;
        const Rect area = free.LocalRect(), button = quests.LocalRect();
        return {{free.ScreenPoint(area.min), free.ScreenPoint(area.max)},
                quests.ScreenPoint({button.max.x, button.min.y})};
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
        constexpr float tailRoom = 56;
        if (!Camera::Main()) return;
        RectTransform& parent = *Ref(RectTransform::Of(*Object().Parent()));
        if (parent.Object().LocalToWorld().right.x <= 0) return;  // it has not begun to unfold

        RectTransform& bubble = Rectangle();
        const Vector2 size = bubble.Size(), foot = Vector2(Object().localPosition) - bubble.nudge;
        const RoomOverBoard room = RoomOverBoard::Current();
        const Rect free{parent.LocalPoint(room.free.min), parent.LocalPoint(room.free.max)};
        const Vector2 corner = parent.LocalPoint(room.questButton);
        const float counters = parent.LocalPoint(Screen::Current().SafeArea().max).y - free.max.y;
        const float left = std::min(foot.y + size.y, free.max.y) > corner.y ? corner.x : free.min.x;
        const float inwards =
            std::max(0.f, left - foot.x + size.x / 2) - std::max(0.f, foot.x + size.x / 2 - free.max.x);
        bubble.nudge.x = std::clamp(inwards, -size.x / 2, size.x / 2 + left - free.min.x);
        if (neverLeaves) {
            bubble.nudge.y = std::max(free.min.y - foot.y, std::min(0.f, free.max.y - foot.y - size.y));
            const float room = free.max.x - left - size.x, aside = Aside(size.x, -bubble.nudge.y);
            const float start = left - foot.x + size.x / 2;
            const float wanted = foot.x < free.Center().x ? std::max(inwards, aside) : std::min(inwards, -aside);
            bubble.nudge.x = std::clamp(wanted, start, start + std::max(0.f, room));
        } else if (avoidsCounters) {
            bubble.nudge.y = std::clamp(free.max.y - foot.y - size.y, -size.y - 2 * counters, 0.f);
        }
        const float tailReach = std::max(0.f, size.x / 2 - tailRoom);
        tail->nudge.x = std::clamp(-bubble.nudge.x, -tailReach, tailReach);
        bubble.Place();
    }

private:
    // The further the upper edge pushes it down, the further it moves from over its speaker to beside it.
    static float Aside(float width, float pushedDown) {
        constexpr float speakerWidth = 110, soonBeside = 40;
        return std::clamp(pushedDown / soonBeside, 0.f, 1.f) * (width + speakerWidth) / 2;
    }
};

// A text over the board moves away from the edges of the screen, but no further than its thing: it leaves the screen
// with that.
class TextOnScreen : public RectComponent {
public:
    bool avoidsCounters = false;  // it comes down below the upper row of the HUD
    FIELDS(TextOnScreen, avoidsCounters)

    void OnLateUpdate() override {
        const Camera* camera = Camera::Main();
        const Canvas* canvas = Canvas::Around(Object());
        if (!camera || !canvas) return;
        const Rect free{camera->ScreenToWorld(RoomOverBoard::Current().free.min),
                        camera->ScreenToWorld(RoomOverBoard::Current().free.max)};
        const float unit = canvas->Object().localScale.x, middle = canvas->Object().Position().x;
        const float half = Object().Get<Label>()->PreferredSize(0) * unit / 2;
        const float hiddenLeft = free.min.x - (middle - half);
        const float hiddenRight = middle + half - free.max.x;
        RectTransform& text = Rectangle();
        text.nudge.x = std::clamp(std::max(0.f, hiddenLeft) - std::max(0.f, hiddenRight), -half, half) / unit;
        if (avoidsCounters) {
            const float line = text.Size().y * unit, top = text.Object().Position().y - text.nudge.y * unit + line / 2;
            text.nudge.y = std::clamp(free.max.y - top, -2 * line, 0.f) / unit;
        }
        text.Place();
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

COMPONENT(BubbleOnScreen)
COMPONENT(TextOnScreen)
COMPONENT(LabelYieldsToBanner)

}  // namespace
}  // namespace UI
