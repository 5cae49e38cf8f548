#include "engine/core/Clock.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/Painter.h"
#include "engine/render/Renderer.h"

namespace Game {
namespace {

// Pictures scattered over the whole world, which fade in, drift and fade out: waves, clouds, fireflies. Each square of
// an endless grid has one. They are computed from the time as they are drawn, so only those in view cost anything.
class DriftingPictures : public Renderer {
public:
    std::vector<Sprite> sprites;
    Color color;
    Vector2 spacing{4};    // the size of a square, in world units
    Vector2 scale{1};      // from, to
    Vector2 drift{};       // world units in one life
    float life = 6;        // seconds
    bool lasting = false;  // they never fade, and drift there and back in one life
    Rect spared;           // a part of the world without any
    FIELDS(DriftingPictures, Inherited<Sorted>(*this), sprites, color, spacing, scale, drift, life, lasting, spared)

    void Draw(Painter& painter) override {
        constexpr int mostSquares = 2000;  // from further away they are too small to see
        painter.transform = {};
        const Rect visible = painter.VisibleRect();
        const Vector2 squares = visible.Size() / spacing;
        if (sprites.empty() || squares.x * squares.y > mostSquares) return;
        const Vector2Int first = glm::floor(visible.min / spacing) - 1.f, last = glm::ceil(visible.max / spacing);
        for (int y = last.y; y >= first.y; --y)
            for (int x = first.x; x <= last.x; ++x) DrawSquare(painter, {x, y});
    }

private:
    void DrawSquare(Painter& painter, Vector2Int square) const {
        Random dice(static_cast<std::uint64_t>(square.x * 7919 + square.y * 104729));
        const auto age = static_cast<float>(std::fmod(clocks.engine.value / life + dice.Value(), 1));
        const Vector2 offset{dice.Value(), dice.Value()};
        // Those that last keep to the middle of their squares, or two would cover each other for good.
        const Vector2 home = (Vector2(square) + (lasting ? 0.25f + offset / 2.f : offset)) * spacing;
        if (spared.Contains(home)) return;
        const float size = dice.Range(scale.x, scale.y), alpha = lasting ? 1 : Clamp01(4 * std::min(age, 1 - age));
        const float way = lasting ? std::sin(glm::radians(360 * age)) / 2 : age - 0.5f;
        painter.transform.origin = Vector3(home + drift * way, 0);
        painter.DrawAtPivot(sprites[dice.Range(0, static_cast<int>(sprites.size()))], Vector2(size / artPerUnit),
                            {.color = color.WithAlpha(color.a * alpha)});
    }
};

COMPONENT(DriftingPictures)

}  // namespace
}  // namespace Game
