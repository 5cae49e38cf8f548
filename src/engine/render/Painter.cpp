/*
 * Turns pictures, slices, sectors, text and keepers into quads at the end of a draw list. The
 * drawing methods work out corners in the painter's space and shares of the picture; AddPicture
 * chooses the shader, and AddQuad moves the corners into the world, drops what lies outside the
 * clip and fills in the vertices. Pictures that stay upright also get a note of where they lie,
 * which Occlusion uses to cut them. Clips and masks nest: what PushClip or PushMask begins,
 * PopClip must end, in reverse order.
 */
#include "engine/render/Painter.h"

#include "engine/render/DrawList.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Picture.h"
#include "engine/render/text/Font.h"
#include "engine/render/text/TextLayout.h"

namespace {

using Shader = DrawList::Shader;
using Points = std::array<Vector2, 4>;
using Uvs = std::array<glm::u16vec2, 4>;

constexpr Rect whole{{0, 0}, {1, 1}};

// Rounds to the nearest byte: 0.5 becomes 128.
std::uint8_t ToByte(float share) { return static_cast<std::uint8_t>(Clamp01(share) * 255 + 0.5f); }

// A look as the vertices carry it.
struct Paint {
    // Colours are multiplied by alpha before they are stored: red at half opacity becomes 128, 0,
    // 0, 128. An additive look keeps its colour but stores alpha 0. Clamping comes after the
    // multiplication, so red 2 at half opacity still gives 255.
    Paint(const Look& look, float opacity) {
        const Color &color = look.color, &offset = look.offset;
        const float alpha = Clamp01(color.a * opacity);
        tint = {ToByte(color.r * alpha), ToByte(color.g * alpha), ToByte(color.b * alpha),
                look.additive ? 0 : ToByte(alpha)};
        extra = {ToByte(offset.r * alpha), ToByte(offset.g * alpha), ToByte(offset.b * alpha), ToByte(look.grey)};
    }

    // A glyph is all tint, and its `extra` is no colour.
    Paint Greyed(float share, bool isGlyph) const {
        // Moves the colour toward its weighted brightness and leaves alpha alone: 200, 100, 0 has
        // brightness 60 + 59 = 119.
        const auto greyed = [share](glm::u8vec4 bytes) {
            const Vector3 color(bytes);
            return glm::u8vec4(Lerp(color, Vector3(glm::dot(color, Vector3(0.3f, 0.59f, 0.11f))), share), bytes.a);
        };
        Paint paint = *this;
        paint.tint = greyed(tint);
        // Takes the stronger of the look's own grey and the list's, so the two do not add up.
        if (!isGlyph) paint.extra = {glm::u8vec3(greyed(extra)), std::max(extra.a, ToByte(share))};
        return paint;
    }

    glm::u8vec4 tint, extra;
};

// From the lower left corner round by the lower right. The other quads here and the cuts in
// Occlusion rely on this order.
Points CornersOf(const Rect& rect) {
    return {{rect.min, {rect.max.x, rect.min.y}, rect.max, {rect.min.x, rect.max.y}}};
}

Uvs UvsOf(const Picture& picture, const Points& shares) {
    return {picture.UvAt(shares[0]), picture.UvAt(shares[1]), picture.UvAt(shares[2]), picture.UvAt(shares[3])};
}

// Rectangles that do not meet give one that is inside out, so test the result with HasArea.
Rect Intersection(const Rect& a, const Rect& b) { return {glm::max(a.min, b.min), glm::min(a.max, b.max)}; }

bool HasArea(const Rect& rect) { return rect.min.x < rect.max.x && rect.min.y < rect.max.y; }

// The four vertices, or none when the quad is out of sight.
DrawList::Vertex* AddQuad(DrawList& list, const DrawList::Source& source, const Affine& transform, Points points,
                          const Uvs& uvs, Paint paint) {
    for (Vector2& point : points) point = transform.Point(point);
    const Rect around{glm::min(glm::min(points[0], points[1]), glm::min(points[2], points[3])),
                      glm::max(glm::max(points[0], points[1]), glm::max(points[2], points[3]))};
    // The box around the moved corners decides, so a turned quad near the clip may be kept though
    // none of it shows.
    if (!around.Overlaps(list.setting.clip)) return nullptr;
    if (list.grey > 0) paint = paint.Greyed(list.grey, source.shader == Shader::Text);
    DrawList::Vertex* vertices = list.AddQuad(source);
    for (int i = 0; i < 4; ++i) {
        vertices[i].position = points[i];
        vertices[i].uv = uvs[i];
        vertices[i].tint = paint.tint;
        vertices[i].extra = paint.extra;
    }
    return vertices;
}

// The same for a quad that shows a picture.
DrawList::Vertex* AddPicture(DrawList& list, const Sprite& sprite, const Picture& picture, const Affine& transform,
                             const Points& points, const Uvs& uvs, const Paint& paint, Shader shader = Shader::Sprite) {
    // A mask takes precedence over an effect, and either replaces the shader that was asked for.
    if (list.shaderOfMask) {
        shader = *list.shaderOfMask;
    } else if (list.setting.effect.kind != Effect::Kind::None) {
        // Each quad is a run of its own, so that a wave knows where to stop.
        shader = list.ChangeSetting().effect.kind == Effect::Kind::Shining ? Shader::Shining : Shader::Wave;
    }
    DrawList::Vertex* vertices = AddQuad(list, {shader, -1, picture.texture}, transform, points, uvs, paint);
    // Only a quad that was really added may be noted; otherwise the shape of the one before it
    // would be overwritten.
    if (vertices) list.shapes.back() = {&picture, sprite.Name()};
    return vertices;
}

// Tells of the last quad where the whole of its picture would lie.
void NotePlace(DrawList& list, const Affine& transform, Vector2 corner, Vector2 size) {
    // A turned or slanted picture gets no place, and Occlusion then leaves it whole. Mirroring is
    // fine: the place's min then lies beyond its max.
    if (transform.right.y == 0 && transform.up.x == 0)
        list.shapes.back().place = {transform.Point(corner), transform.Point(corner + size)};
}

// A triangle with what lies outside a rectangle of its picture cut away; each side adds one corner at most.
struct CutTriangle {
    using Corner = Painter::Corner;

    // Four cuts, two for each axis, turn three corners into seven at most, which fits the array.
    CutTriangle(const Corner& a, const Corner& b, const Corner& c, const Rect& shares) : corners{a, b, c} {
        for (const int axis : {0, 1}) {
            KeepWhere([&](const Corner& corner) { return corner.share[axis] - shares.min[axis]; });
            KeepWhere([&](const Corner& corner) { return shares.max[axis] - corner.share[axis]; });
        }
    }

    void KeepWhere(auto depth) {
        // Walks the outline from a copy, keeps corners with a depth of zero or more and adds one
        // where a side crosses the edge.
        const auto before = corners;
        const int countBefore = std::exchange(count, 0);
        for (int i = 0; i < countBefore; ++i) {
            const Corner &from = before[i], &to = before[(i + 1) % countBefore];
            if (depth(from) >= 0) corners.at(count++) = from;
            // A corner exactly on the edge makes the product zero, so it is not added twice.
            if (depth(from) * depth(to) >= 0) continue;
            // Depths of 0.2 and -0.3 cross at 0.2 / 0.5 = 0.4 of the way.
            const float at = depth(from) / (depth(from) - depth(to));
            // Equal colours are copied instead of mixed, since a rounding difference would make
            // DrawInkedQuad choose the gradient shader.
            corners.at(count++) = {Lerp(from.position, to.position, at), Lerp(from.share, to.share, at),
                                   from.color == to.color ? from.color : Lerp(from.color, to.color, at)};
        }
    }

    std::array<Corner, 8> corners;
    int count = 3;
};

// An empty sprite stands for the plain one. A named sprite whose picture is not found stays as it
// is, and the callers then draw nothing.
const Sprite& OrPlain(const Sprite& sprite) {
    static const Sprite plain("plain");
    return sprite.IsEmpty() ? plain : sprite;
}

}  // namespace

Painter::Painter(DrawList& list, DrawOrder& order) : list(list), order(order) {}

void Painter::DrawAtPivot(const Sprite& sprite, Vector2 scale, const Look& look) {
    const Picture* picture = sprite.Find();
    if (!picture || look.color.a * opacity <= 0) return;
    Points points = picture->hull;
    const Vector2 size = picture->size * scale;
    // The pivot lands on the painter's origin, and a negative scale mirrors about it.
    for (Vector2& point : points) point = (point - picture->pivot) * size;
    if (AddPicture(list, sprite, *picture, transform, points, picture->hullUv, {look, opacity}))
        NotePlace(list, transform, -picture->pivot * size, size);
}

// Shows these shares of the picture in the rectangle, as far as they have ink.
void Painter::DrawShares(const Sprite& given, const Rect& rect, const Rect& shares, const Look& look) {
    const Sprite& sprite = OrPlain(given);
    const Picture* picture = sprite.Find();
    if (!picture || look.color.a * opacity <= 0) return;
    // Shares without ink are left out, and the rectangle shrinks with them: with ink from 0.2 to
    // 0.9, a whole picture over 0 to 100 is drawn from 20 to 90.
    const Rect inked = Intersection(shares, picture->ink);
    if (!HasArea(inked)) return;
    // Edges that stay are kept to the bit, so that no crack opens between slices.
    const Vector2 scale = rect.Size() / shares.Size();
    const Rect place{rect.min + (inked.min - shares.min) * scale, rect.max + (inked.max - shares.max) * scale};
    // The scale is also the size of the whole picture: shares 0.25 to 0.75 over 50 units make it
    // 100. So the place noted below is that of all of it, not just of the part drawn.
    const Uvs uvs = UvsOf(*picture, CornersOf(inked));
    if (AddPicture(list, sprite, *picture, transform, CornersOf(place), uvs, {look, opacity}))
        NotePlace(list, transform, rect.min - shares.min * scale, scale);
}

void Painter::Draw(const Sprite& sprite, const Rect& rect, const Look& look) { DrawShares(sprite, rect, whole, look); }

void Painter::SmoothEdges(const Sprite& sprite, const Rect& rect, const Look& look) {
    // After a quarter turn the edges are upright again and need no smoothing.
    const bool turned = std::min(std::abs(transform.right.x), std::abs(transform.right.y)) > 1e-4f;
    const Picture* picture = turned ? OrPlain(sprite).Find() : nullptr;
    // Where ink does not reach all four edges, the rectangle's border is not the visible edge.
    if (!picture || picture->ink != whole) return;
    // The fringe reaches outward by one pixel of the screen, converted to the painter's units.
    const Points inner = CornersOf(rect),
                 outer = CornersOf({rect.min - 1 / PixelsPerUnit(), rect.max + 1 / PixelsPerUnit()});
    const Points shares = CornersOf(whole);
    const Color clear{1, 1, 1, 0};
    // One strip per side. Both its edges show the same shares, so the picture's rim is drawn
    // outward while its alpha falls to zero.
    for (int from = 0; from < 4; ++from) {
        const int to = (from + 1) % 4;
        DrawInkedQuad(OrPlain(sprite),
                      {{{inner[from], shares[from]},
                        {outer[from], shares[from], clear},
                        {outer[to], shares[to], clear},
                        {inner[to], shares[to]}}},
                      look);
    }
}

void Painter::DrawPart(const Sprite& sprite, const Rect& rect, const Rect& part, const Look& look) {
    // The part lands where it would be if the whole picture filled the rectangle: the shares 0.5
    // to 1 of a width of 80 take its right 40.
    DrawShares(sprite, {rect.min + part.min * rect.Size(), rect.min + part.max * rect.Size()}, part, look);
}

void Painter::DrawSliced(const Sprite& sprite, const Rect& rect, const Look& look, float borderScale) {
    const Picture* picture = sprite.Find();
    if (!picture) return Draw(sprite, rect, look);
    const Vector2 low(picture->borders.left, picture->borders.bottom),
        high(picture->borders.right, picture->borders.top);
    // Borders that do not fit shrink until they meet.
    const Vector2 scale = glm::min(Vector2(borderScale), glm::max(rect.Size(), 0.f) / glm::max(low + high, 1e-6f));
    const Vector2 places[] = {rect.min, rect.min + low * scale, rect.max - high * scale, rect.max};
    Vector2 shares[] = {{0, 0}, low / picture->size, 1.f - high / picture->size, {1, 1}};
    shares[2] =
        glm::max(shares[2], shares[1] + 1e-4f);  // where the borders are the whole picture, their seam stretches
    const int first = list.QuadCount();
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Rect place{{places[column].x, places[row].y}, {places[column + 1].x, places[row + 1].y}};
            const Rect part{{shares[column].x, shares[row].y}, {shares[column + 1].x, shares[row + 1].y}};
            // Columns and rows that have shrunk to nothing are skipped.
            if (HasArea(place)) DrawShares(sprite, place, part, look);
        }
    const float sliceScale = borderScale * glm::length(transform.up);
    // Shapes run in step with the quads, so those from `first` on belong to this call. Slices out
    // of sight have added none.
    for (DrawList::Shape& shape : std::span(list.shapes).subspan(first)) shape.sliceScale = sliceScale;
}

void Painter::DrawSector(const Sprite& sprite, const Rect& rect, float fromDegrees, float sweep, const Look& look) {
    const auto corner = [&](Vector2 share) { return Corner{rect.min + share * rect.Size(), share}; };
    const auto onEdge = [&](float degrees) {
        // Stretching the direction until its longer part is 1 puts it on the edge of the square:
        // 45 degrees gives the corner (1, 1).
        const Vector2 way(std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees)));
        return corner(0.5f + 0.5f * way / std::max(std::abs(way.x), std::abs(way.y)));
    };
    // A negative sweep starts at its other end, so the loop below can always go upward. From 0
    // with a sweep of 100 it draws 0 to 45 and 45 to 100, since a triangle must not reach past a
    // corner of the rectangle.
    float from = std::fmod(std::min(fromDegrees, fromDegrees + sweep), 360.f);
    const float end = from + std::min(std::abs(sweep), 360.f);
    // A triangle for each side of the rectangle that the sector touches.
    for (float diagonal = std::floor((from + 45) / 90) * 90 + 45; from < end; diagonal += 90) {
        const float to = std::min(diagonal, end);
        // The repeated corner leaves a triangle; DrawQuad skips the empty second half if it has to
        // cut.
        DrawQuad(sprite, {corner(Vector2(0.5f)), onEdge(from), onEdge(to), onEdge(to)}, look);
        from = to;
    }
}

void Painter::DrawQuad(const Sprite& given, const std::array<Corner, 4>& corners, const Look& look) {
    const Sprite& sprite = OrPlain(given);
    const Picture* picture = sprite.Find();
    if (!picture) return;
    const Rect ink = picture->ink;
    const auto isOnInk = [&](const Corner& corner) {
        return glm::clamp(corner.share, ink.min, ink.max) == corner.share;
    };
    // With all corners on the ink the whole quad is, so it needs no cutting.
    if (std::ranges::all_of(corners, isOnInk)) return DrawInkedQuad(sprite, corners, look);

    // Only the ink is in the atlas.
    for (const int second : {1, 2}) {
        // The quad is cut as the triangles 0, 1, 2 and 0, 2, 3. One with two equal corners is
        // empty, as with the triangles of MeshRenderer and DrawSector.
        if (corners[second].position == corners[second + 1].position) continue;
        const auto [cut, count] = CutTriangle(corners[0], corners[second], corners[second + 1], ink);
        // A fan from the first corner, two triangles to a quad. Five corners give 0, 1, 2, 3 and
        // 0, 3, 4, 4; fewer than three give nothing.
        for (int i = 1; i + 1 < count; i += 2)
            DrawInkedQuad(sprite, {cut[0], cut[i], cut[i + 1], cut[std::min(i + 2, count - 1)]}, look);
    }
}

// Callers must have made sure that the picture exists and that the shares lie on its ink, for
// neither is tested here.
void Painter::DrawInkedQuad(const Sprite& sprite, const std::array<Corner, 4>& corners, const Look& look) {
    const Picture* picture = sprite.Find();
    Points points, shares;
    Shader shader = Shader::Sprite;
    for (int i = 0; i < 4; ++i) {
        points[i] = corners[i].position;
        shares[i] = corners[i].share;
        if (corners[i].color != corners[0].color) shader = Shader::Gradient;
    }
    DrawList::Vertex* vertices =
        AddPicture(list, sprite, *picture, transform, points, UvsOf(*picture, shares), {look, opacity}, shader);
    for (int i = 0; vertices && i < 4; ++i) {
        // Paints each corner anew over the single colour from AddPicture. The list's grey was part
        // of that colour, so it has to be applied again.
        Paint paint(look.Under({.color = corners[i].color}), opacity);
        if (list.grey > 0) paint = paint.Greyed(list.grey, false);
        vertices[i].tint = paint.tint;
        vertices[i].extra = paint.extra;
    }
}

void Painter::DrawText(const TextLayout& text, Vector2 origin, Color tint, int visibleLetters) {
    const TextStyle& style = text.style;
    // A negative number shows all. Otherwise 3 shows letters 0 to 2, which relies on the marks
    // being ordered by letter.
    const auto end = visibleLetters < 0
                         ? text.marks.end()
                         : std::ranges::lower_bound(text.marks, visibleLetters, {}, &TextLayout::Mark::letter);
    const std::span marks(text.marks.begin(), end);
    // Wider by the font size on each side, to leave room for what reaches beyond the letters.
    const Rect reach{origin + text.bounds.min - text.fontSize, origin + text.bounds.max + text.fontSize};
    if (marks.empty() || tint.a * opacity <= 0 || !Sees(reach)) return;

    const Font& font = Font::Current();
    const float pixelsPerUnit = PixelsPerUnit();
    const auto drawGlyphs = [&](Vector2 shift, float widening, std::optional<Color> color) {
        for (const TextLayout::Mark& mark : marks) {
            // A negative glyph marks a picture within the text, which is drawn at the end.
            if (mark.glyph < 0) continue;
            Paint paint({.color = color.value_or(mark.color) * tint}, opacity);
            const float pixelsAcrossField = Font::fieldWidth * mark.size * pixelsPerUnit;
            // The first byte is the field value at which the letter's edge lies: widening lowers
            // it from the middle. The second holds twice the pixels across the field, so 40 become
            // 80, and it stops at 255.
            paint.extra = {ToByte(0.5f - widening / Font::fieldWidth), ToByte(pixelsAcrossField / 127.5f), 0, 0};
            // The shift counts in letter sizes, so shadows keep their proportion in larger text.
            const Vector2 place = origin + shift * mark.size;
            AddQuad(list, {Shader::Text}, transform, CornersOf({mark.rect.min + place, mark.rect.max + place}),
                    font.glyphs[mark.glyph].uvs, paint);
        }
    };
    const float outline = std::min(style.outline, Font::widestOutline);
    // Each layer is drawn for all letters before the next one begins, so that no letter's outline
    // or shadow lies over the face of its neighbour.
    if (style.shadow != Vector2()) drawGlyphs(style.shadow, outline, style.shadowColor.value_or(style.outlineColor));
    if (outline > 0) drawGlyphs({}, outline, style.outlineColor);
    drawGlyphs({}, 0, {});

    for (const TextLayout::Mark& mark : marks)
        if (mark.glyph < 0)
            Draw(mark.sprite, {mark.rect.min + origin, mark.rect.max + origin}, {.color = mark.color * tint});
}

void Painter::DrawKeeper(const KeeperPicture& keeper, const Look& look) {
    if (look.color.a * opacity <= 0 || !Sees(keeper.rect)) return;
    // Twice the height on the screen, and at least 2. A keeper 100 pixels high gets 200, and its
    // line min(2 + 200 / 120, 200 / 50) = 3.67.
    const float pixels = 2 * std::max(std::round(keeper.rect.Size().y * PixelsPerUnit()), 1.f);
    // The line thins out more slowly than the keeper shrinks, or small ones would lose it.
    const KeeperJob& job = list.AddKeeper(keeper, pixels, std::min(2 + pixels / 120, pixels / 50));
    // Treats the job's square on the sheet as a picture, so that UvsOf can turn shares into places
    // on the sheet.
    const Picture square{.uv{Vector2(job.corner) / float{KeeperJob::sheetSize},
                             Vector2(job.corner + job.pixels) / float{KeeperJob::sheetSize}}};

    // Its edges are smooth only where each pixel of the screen lies exactly over four of the square.
    Points points = CornersOf(keeper.rect);
    for (Vector2& point : points) point = transform.Point(point);
    const Vector2 origin = list.setting.view.min, pixel = list.setting.view.Size() / Vector2(list.pixels);
    // The first corner goes to the nearest whole pixel and the others stay whole pixels away from
    // it. Corners at 10.4 and 50.3 go to 10 and 10 + 40 = 50. Rounding each by itself would let
    // the size flicker by a pixel as the keeper moves.
    const Vector2 first = points[0], firstPixel = glm::round((first - origin) / pixel);
    for (Vector2& point : points) point = origin + (firstPixel + glm::round((point - first) / pixel)) * pixel;
    // Maps the shares 0 to 1 onto the rounded corners, so the quad below takes its positions and
    // uvs from the same shares.
    const Affine squareToWorld{points[1] - points[0], points[3] - points[0], {points[0], 0}};
    const Points shares = CornersOf(keeper.Ink(KeeperPicture::rim + KeeperPicture::slack));
    AddQuad(list, {Shader::Keeper, job.sheet}, squareToWorld, shares, UvsOf(square, shares), {look, opacity});
}

void Painter::DrawEmbedded(const SortingGroup& group) { order.RecordEmbedded(list, group, opacity); }

void Painter::PushClip(const Rect& rect) {
    // The old clip is kept for PopClip, which puts it back exactly.
    list.clips.push_back({list.setting.clip});
    const Rect clip = Intersection(list.setting.clip, Transformed(rect, transform));
    // Nothing overlaps a rectangle that is inside out this far.
    list.ChangeSetting().clip = HasArea(clip) ? clip : Rect{Vector2(1e9f), Vector2(-1e9f)};
}

void Painter::PushMask(const Sprite& sprite, const Rect& rect, float borderScale) {
    PushClip(rect);
    const int first = list.QuadCount();
    // The mask must not fade with what it holds, so it is drawn at full opacity. Both this and the
    // mask shader have to be undone before anything else is drawn.
    const float opacityBefore = std::exchange(opacity, 1);
    list.shaderOfMask = Shader::Mask;
    DrawSliced(sprite, rect, {}, borderScale);
    list.shaderOfMask.reset();
    opacity = opacityBefore;
    // Without a mask quad only the rectangle clips, and the count of masks stays as it was.
    // PopClip follows the same rule.
    if (list.QuadCount() == first) return;

    DrawList::Clip& clip = list.clips.back();
    clip.firstMaskQuad = first;
    clip.maskQuads = list.QuadCount() - first;
    clip.maskSource = list.runs.back().source;
    // Raised only after the mask's own quads, so that these still belong to the level outside.
    ++list.ChangeSetting().masks;
}

void Painter::PopClip() {
    // A copy, since the entry is removed before its values are used.
    DrawList::Clip clip = list.clips.back();
    list.clips.pop_back();
    clip.maskSource.shader = Shader::Unmask;
    for (int quad = 0; quad < clip.maskQuads; ++quad) {
        // Draws the mask's quads again with the shader that takes them back, while the inner clip
        // and count still hold. Their vertices are already in the world and greyed, so they bypass
        // the transform and are copied unchanged. The source is looked up after adding, when the
        // list has grown.
        DrawList::Vertex* copy = list.AddQuad(clip.maskSource);
        std::copy_n(&list.vertices[4 * (clip.firstMaskQuad + quad)], 4, copy);
        list.shapes.back() = list.shapes[clip.firstMaskQuad + quad];
    }
    list.ChangeSetting().clip = clip.before;
    // The change of setting was announced on the line before, so the count can be altered
    // directly.
    if (clip.maskQuads > 0) --list.setting.masks;
}

void Painter::SetEffect(const Effect& effect, const Rect& rect) {
    // Going from no effect to none would change nothing, so the setting is left alone.
    if (effect.kind == Effect::Kind::None && list.setting.effect.kind == Effect::Kind::None) return;
    list.ChangeSetting().effect = effect;
    list.setting.effectRect = Transformed(rect, transform);
}

void Painter::BeginStill() { list.stillParts.back() = list.QuadCount(); }

// Grey goes into the vertices as they are added, so quads already in the list keep theirs.
void Painter::SetGrey(float share) { list.grey = share; }

bool Painter::Sees(const Rect& rect) const { return Transformed(rect, transform).Overlaps(list.setting.clip); }

// Takes the clip back from the world into the painter's space, which needs a transform that can be
// inverted.
Rect Painter::VisibleRect() const { return Transformed(list.setting.clip, transform.Inverse()); }

// The longer axis counts when the scale is uneven. With a view 10 units high on 1080 pixels and a
// scale of 2, the result is 216.
float Painter::PixelsPerUnit() const {
    return std::max(glm::length(transform.right), glm::length(transform.up)) * list.pixels.y /
           list.setting.view.Size().y;
}
