/*
 * Draws a picture in one of three ways: as repeated tiles, with its borders kept, or whole and
 * perhaps partly filled. Draw settles colour and effect first, then lets tiling go before borders,
 * and a fill method rule out the bordered way.
 */
#include "engine/ui/Image.h"

#include "engine/core/ComponentClass.h"

COMPONENT(Image)

static constexpr float mutedAlpha = 0.35f;

static Vector2 BorderSums(const Sprite& sprite) {
    const Borders borders = sprite.SliceBorders();
    return {borders.left + borders.right, borders.bottom + borders.top};
}

void Image::NoteInputs(LayoutInputs& inputs) const {
    // A texture has no name.
    inputs.Add(sprite.Name().Index(), sprite.Name().IsEmpty() && !sprite.IsEmpty() ? sprite.Size() : Vector2());
}

void Image::Draw(Painter& painter, const Rect& rect, bool muted) {
    if (rect.Size().x <= 0 || rect.Size().y <= 0) return;
    const Sprite& shown = overrideSprite ? overrideSprite : sprite;
    Look shading = look;
    shading.color = look.color * color.WithAlpha(color.a * (muted ? mutedAlpha : 1));
    if (shading.color.a <= 0) return;

    const bool hasEffect = effect.kind != Effect::Kind::None;
    if (hasEffect) painter.SetEffect(effect, rect);
    if (tileSize != Vector2()) DrawTiled(painter, shown, rect, shading);
    else if (BorderSums(shown) != Vector2() && fillMethod == FillMethod::None)
        DrawSliced(painter, shown, rect, shading);
    else DrawWhole(painter, shown, rect, shading);
    // The painter holds on to an effect, so it is taken off before the next graphic is drawn.
    if (hasEffect) painter.SetEffect({});
}

void Image::DrawSliced(Painter& painter, const Sprite& shown, const Rect& rect, const Look& shading) const {
    // The overhang lies outside the rectangle and needs no room in it. The lower limit avoids a
    // division by zero where there are no borders on an axis.
    const Vector2 inside = glm::max(BorderSums(shown) - 2 * shown.Overhang(), 0.001f);
    const Vector2 room = rect.Size() / inside;
    // Borders that need 40 units in a width of 20 shrink to half, on both axes alike.
    const float scale = std::min({borderScale, room.x, room.y});
    painter.DrawSliced(shown, Grown(rect, Vector2(shown.Overhang() * scale)), shading, scale);
}

void Image::DrawTiled(Painter& painter, const Sprite& shown, const Rect& rect, const Look& shading) const {
    Vector2 step = rect.Size(), first = rect.min;
    for (const int axis : {0, 1}) {
        if (tileSize[axis] <= 0) continue;
        step[axis] = std::max(tileSize[axis], 1.f);
        // Brings the start to at most one tile before the edge: with tiles of 100, an offset of 30
        // starts at -70 and one of 250 at -50.
        first[axis] += tileOffset[axis] - std::ceil(tileOffset[axis] / step[axis]) * step[axis];
    }
    // The small deduction keeps a rounding error from adding a row or column that would show
    // nothing.
    const Vector2Int counts = glm::ceil((rect.max - first) / step - 0.001f);
    for (int row = 0; row < counts.y; ++row)
        for (int column = 0; column < counts.x; ++column) {
            const Rect tile{first + Vector2(column, row) * step, first + Vector2(column + 1, row + 1) * step};
            // The part of the tile within the rectangle, in fractions: a tile from -70 to 30 shows
            // from 0.7 on.
            const Rect inside{glm::max((rect.min - tile.min) / step, 0.f), glm::min((rect.max - tile.min) / step, 1.f)};
            painter.DrawPart(shown, tile, inside, shading);
        }
}

void Image::DrawWhole(Painter& painter, const Sprite& shown, Rect rect, const Look& shading) const {
    if (shown) {
        // Fits the picture without its overhang: 120 wide with an overhang of 10, it has 100 to
        // fill 200, so it is drawn 240 wide and reaches 20 beyond either side.
        Vector2 scale = rect.Size() / glm::max(shown.Size() - 2 * shown.Overhang(), 1.f);
        if (preserveAspect) scale = Vector2(std::min(scale.x, scale.y));
        rect = Rect::Around(rect.Center(), shown.Size() * scale);
    }
    const float amount = Clamp01(fillAmount);
    switch (fillMethod) {
    case FillMethod::None: painter.Draw(shown, rect, shading); return painter.SmoothEdges(shown, rect, shading);
    case FillMethod::Horizontal: return painter.DrawPart(shown, rect, {{0, 0}, {amount, 1}}, shading);
    case FillMethod::Vertical: return painter.DrawPart(shown, rect, {{0, 0}, {1, amount}}, shading);
    // Starts at the top, and the negative angle runs clockwise: an amount of 0.25 sweeps -90
    // degrees.
    case FillMethod::Radial: return painter.DrawSector(shown, rect, 90, -360 * amount, shading);
    }
}
