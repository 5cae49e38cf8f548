// What is written over the board keeps clear of the HUD.
#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/views/effects/GameEffect.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;

namespace UI {
namespace {

Rect OnScreen(RectTransform& part, const Rect& area) {
    return {part.ScreenPoint(area.min), part.ScreenPoint(area.max)};
}

// What the player has to read at once, before it goes, or to press.
class WrittenOverBoard : public RectComponent {
public:
    void OnEnabled() override { shown.push_back(this); }
    void OnDisabled() override { std::erase(shown, this); }

    virtual Rect ReadArea() = 0;  // on the screen; empty for a sign that only tells something, which stays

    static inline std::vector<WrittenOverBoard*> shown;
};

// On what the HUD has at the sides of the screen, between its rows. Bubbles keep clear of it.
class CoversBoard : public RectComponent {
public:
    bool isRow = false;  // it lies across the screen, over the lower row
    FIELDS(CoversBoard, isRow)

    void OnEnabled() override { shown.push_back(this); }
    void OnDisabled() override { std::erase(shown, this); }

    Rect Area(RectTransform& within) {
        constexpr float gap = 32;  // the picture of a sign stands out by so much
        const Rect own = Grown(Rectangle().LocalRect(), {gap, 0});
        return {within.LocalPoint(Rectangle().ScreenPoint(own.min)),
                within.LocalPoint(Rectangle().ScreenPoint(own.max))};
    }

    static inline std::vector<CoversBoard*> shown;
};

// The part of the screen between the rows of the HUD, in pixels. Without a HUD, as in the gallery, all of the safe
// area.
Rect FreeOfButtons() {
    const BaseGameUI* stageUI = BaseGameUI::Current();
    if (!stageUI) return Screen::Current().SafeArea();
    RectTransform& between = *stageUI->hud->freeOfButtons;
    Rect free = OnScreen(between, between.LocalRect());
    for (CoversBoard* part : CoversBoard::shown)
        if (part->isRow)
            free.min.y = std::max(free.min.y, OnScreen(part->Rectangle(), part->Rectangle().LocalRect()).max.y);
    return free;
}

// On this way texts and bubbles move aside bit by bit, for a jump would look odd.
constexpr float soon = 30;

// From where to where the HUD leaves room at this height.
std::pair<float, float> Room(RectTransform& parent, const Rect& free, float bottom, float height) {
    float left = free.min.x, right = free.max.x;
    for (CoversBoard* part : CoversBoard::shown) {
        if (part->isRow) continue;
        const Rect area = part->Area(parent);
        const float apart = std::max(bottom - area.max.y, area.min.y - bottom - height);
        const float share = std::clamp(1 - apart / soon, 0.f, 1.f);
        if (area.Center().x < free.Center().x) left = std::max(left, std::lerp(free.min.x, area.max.x, share));
        else right = std::min(right, std::lerp(free.max.x, area.min.x, share));
    }
    return {left, right};
}

// Whether the player brings a thing so close that its goal may lie behind this part of the screen.
bool IsThingCarriedTo(RectTransform& part) {
    const GameManager* world = GameManager::current;
    if (!world || !world->dragController->Target()) return false;
    const Rect area = OnScreen(part, part.LocalRect());
    return Grown(area, Vector2(2 * area.Size().y)).Contains(TouchInput::Current().FingerPosition());
}

// On what the HUD can do without for a moment. It fades while it would hide speech or news over the board, or the goal
// of what the player carries.
class GivesWayToBoard : public RectComponent {
public:
    bool toTexts = true;
    FIELDS(GivesWayToBoard, toTexts)

    void OnLateUpdate() override {
        constexpr float fadeTime = 0.12f;
        const float step = static_cast<float>(clocks.engineDelta) / fadeTime;
        const auto hides = [this](WrittenOverBoard* text) {
            const Rect read = text->ReadArea();
            return read != Rect() && read.Overlaps(OnScreen(Rectangle(), Rectangle().LocalRect()));
        };
        const bool covers =
            IsThingCarriedTo(Rectangle()) || (toTexts && std::ranges::any_of(WrittenOverBoard::shown, hides));
        float& alpha = Object().Get<CanvasGroup>()->alpha;
        alpha = std::clamp(alpha + (covers ? -step : step), 0.f, 1.f);
    }
};

// A bubble or a sign, with its pivot at its foot, moves to where the HUD does not cover it. With a tail it stands
// beside its speaker if there is no room above. It is whole while the point under its foot is on the screen, and leaves
// with that. A sign without a tail stays near its thing, and fades where the HUD would cover it.
class BubbleOnScreen : public WrittenOverBoard {
public:
    Ref<RectTransform> tail;
    bool avoidsRows = false;  // it comes down below the upper row of the HUD, and with a tail rises above the lower one
    bool neverLeaves = false;  // for what the player has to read: it waits at the edge nearest to its thing
    FIELDS(BubbleOnScreen, Optional(tail), avoidsRows, neverLeaves)

    // A sign that has faded for the HUD must not make that fade too.
    Rect ReadArea() override {
        const bool isRead = tail || (Object().Get<Button>() && Object().Get<CanvasGroup>()->alpha == 1);
        return isRead ? OnScreen(Rectangle(), Rectangle().LocalRect()) : Rect();
    }

    void OnLateUpdate() override {
        constexpr float tailRoom = 56;
        if (!Camera::Main()) return;
        RectTransform& parent = *Ref(RectTransform::Of(*Object().Parent()));
        if (parent.Object().LocalToWorld().right.x <= 0) return;  // it has not begun to unfold

        RectTransform& bubble = Rectangle();
        const Vector2 size = bubble.Size(), foot = Vector2(Object().localPosition) - bubble.nudge;
        const Rect screen = FreeOfButtons(), free{parent.LocalPoint(screen.min), parent.LocalPoint(screen.max)};
        const Rect safe = Screen::Current().SafeArea();
        const float upperRow = parent.LocalPoint(safe.max).y - free.max.y;
        const float lowerRow = free.min.y - parent.LocalPoint(safe.min).y;
        const float down = free.max.y - foot.y - size.y, between = std::max(free.min.y - foot.y, std::min(0.f, down));
        if (neverLeaves) bubble.nudge.y = between;
        else if (avoidsRows) bubble.nudge.y = std::clamp(between, -size.y - 1.5f * upperRow, tail ? lowerRow : 0);

        const auto [left, right] = Room(parent, free, foot.y + bubble.nudge.y, size.y);
        const float atLeft = left - foot.x + size.x / 2, atRight = right - foot.x - size.x / 2;
        const float inwards = std::clamp(std::max(0.f, atLeft) + std::min(0.f, atRight),
                                         right - free.max.x - size.x / 2, left - free.min.x + size.x / 2);
        const float aside = tail ? Aside(size.x, -bubble.nudge.y) : 0;
        if (aside == 0 && inwards != 0) onRight = inwards > 0;
        else if (aside == 0 || (onRight ? aside > atRight : -aside < atLeft)) onRight = foot.x < (left + right) / 2;
        bubble.nudge.x =
            onRight ? std::max(inwards, std::min(aside, atRight)) : std::min(inwards, std::max(-aside, atLeft));
        if (!tail) {
            const float farthest = 1.5f * size.x;
            bubble.nudge.x = std::clamp(bubble.nudge.x, -farthest, farthest);
            Fade(std::max({atLeft - bubble.nudge.x, bubble.nudge.x - atRight, bubble.nudge.y - down,
                           free.min.y - foot.y - bubble.nudge.y}));
        }
        if (neverLeaves) bubble.nudge.x = std::clamp(bubble.nudge.x, atLeft, std::max(atLeft, atRight));

        const float tailReach = std::max(0.f, size.x / 2 - tailRoom);
        if (tail) tail->nudge.x = std::clamp(-bubble.nudge.x, -tailReach, tailReach);
        bubble.Place();
    }

private:
    bool onRight = true;  // of its speaker, when it stands beside it: there it stays while there is room

    // The more of it the HUD would cover, the paler it is.
    void Fade(float covered) { Object().Get<CanvasGroup>()->alpha = std::clamp(1 - covered / soon, 0.f, 1.f); }

    // The further the upper edge pushes it down, the further it moves from over its speaker to beside it.
    static float Aside(float width, float pushedDown) {
        constexpr float speakerWidth = 110;
        return std::clamp(pushedDown / soon, 0.f, 1.f) * (width + speakerWidth) / 2;
    }
};

// A text over the board is whole while any part of its thing is on the screen: it moves away from the edges, and
// shrinks where it would be wider than the screen. It fades with its thing.
class TextOnScreen : public WrittenOverBoard {
public:
    bool isNews = false;  // it also keeps clear of the rows of the HUD, and of older news
    FIELDS(TextOnScreen, isNews)

    void OnEnabled() override {
        WrittenOverBoard::OnEnabled();
        lift = 0;
        hangs = false;
    }

    Rect ReadArea() override { return isNews ? area : Rect(); }

    void OnLateUpdate() override {
        const Canvas* around = Canvas::Around(Object());
        if (!Camera::Main() || !around) return;
        RectTransform &text = Rectangle(), &canvas = *RectTransform::Of(around->Object());
        Label& label = *Object().Get<Label>();
        const Rect screen = FreeOfButtons(), free{canvas.LocalPoint(screen.min), canvas.LocalPoint(screen.max)};
        constexpr float margin = 8;
        const float width = label.PreferredSize(0) + 2 * margin, line = text.Size().y;
        const Vector2 body = canvas.LocalPoint(RectTransform::Of(*Object().Parent())->ScreenPoint());
        const float foot = body.y + text.anchoredPosition.y - line / 2;
        const float bottom = isNews ? std::clamp(foot + lift, free.min.y, free.max.y - line) : foot;

        const auto [left, right] = Room(canvas, free, bottom, line);
        const float scale = std::min(1.f, (right - left) / width), half = scale * width / 2;
        const float x = std::max(0.f, left + half) + std::min(0.f, right - half);
        area = {canvas.ScreenPoint({x - half, bottom}), canvas.ScreenPoint({x + half, bottom + line})};
        const float pixels = area.Size().y / line;
        const float y = isNews ? bottom + AvoidOlderNews(screen.max.y) / pixels : bottom;
        if (y != bottom) lift = y - foot;
        Object().localScale = Vector3(scale);
        text.nudge = {x, y - foot};
        text.Place();

        label.color.a = std::clamp(1 - BeyondScreen() / pixels / soon, 0.f, 1.f);
        if (!label.IsEnabled() || label.color.a == 0) area = {};
    }

private:
    // Moves the area above the older news that it would cover, or below if there is no room above. In pixels.
    float AvoidOlderNews(float upperEdge) {
        const float start = area.min.y, line = area.Size().y;
        for (WrittenOverBoard* other : shown) {
            if (other == this) break;
            const auto* older = dynamic_cast<TextOnScreen*>(other);
            if (!older || !older->isNews || !older->area.Overlaps(area)) continue;
            hangs = hangs || older->area.max.y + line > upperEdge;
            area.min.y = hangs ? older->area.min.y - line : older->area.max.y;
            area.max.y = area.min.y + line;
        }
        return area.min.y - start;
    }

    // How many pixels the thing is away from the screen. What is written over a mere cell belongs to that.
    float BeyondScreen() const {
        const GameEffect* effect = Object().GetInParents<GameEffect>();
        if (!effect) return 0;
        const GameEntity* target = effect->Target();
        const Vector2 cell = IsometricWorld::current->GridToGlobal(effect->Position());
        const Rect seen = target && target->view ? target->view->GetBounds() : Rect::Around(cell, {1.4f, 0.8f});
        const Rect screen = Screen::Current().Area();
        const Vector2 beyond = glm::max(screen.min - InputTools::WorldToScreen(seen.max),
                                        InputTools::WorldToScreen(seen.min) - screen.max);
        return std::max(beyond.x, beyond.y);
    }

    Rect area;           // in pixels, of the text at its full size, also while it is still popping up
    float lift = 0;      // by which older news has moved it
    bool hangs = false;  // below older news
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

COMPONENT(CoversBoard)
COMPONENT(GivesWayToBoard)
COMPONENT(BubbleOnScreen)
COMPONENT(TextOnScreen)
COMPONENT(LabelYieldsToBanner)

}  // namespace
}  // namespace UI
