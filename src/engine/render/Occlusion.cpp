/*
 * Cuts a draw list down to what shows, on a grid with one bit per cell. Cut walks the runs and
 * their quads from the last to the first, so that `covered` tells what lies in front of the quad
 * at hand. CutQuad finds its uncovered cells, FindShown narrows them to the ink of large upright
 * pictures and adds what these cover, and FindPieces turns the cells into rectangles. These steps
 * share `shown` and the range of rows, so their order matters. At the end the results are turned
 * back into drawing order.
 */
#include "engine/render/Occlusion.h"

#include <bit>
#include <ranges>

#include "engine/render/Picture.h"

namespace {

using Cells = unsigned __int128;

// One bit of Cells for each column, so this cannot exceed 128.
constexpr int columns = 128;
constexpr int rowsInBand = 2;
constexpr float smear = 2;         // pixels by which filtering carries an edge of a picture either way
constexpr float leastArea = 1000;  // pixels; smaller quads hide too little and are cheaper drawn whole
constexpr float costOfPiece = 80;  // setting up a quad takes about as long as this many pixels

// All bits below the column: 3 gives 0b111. The ends are handled apart because shifting by the
// full 128 bits is undefined.
Cells Below(int column) { return column <= 0 ? 0 : column >= columns ? ~Cells{} : (Cells{1} << column) - 1; }

// No cells at all give 128, the end of a stretch that reaches the last column.
int Lowest(Cells cells) {
    const auto low = static_cast<std::uint64_t>(cells);
    return low ? std::countr_zero(low) : 64 + std::countr_zero(static_cast<std::uint64_t>(cells >> 64));
}

// Half the cross product of the diagonals, whichever way round the corners go.
float AreaOf(const DrawList::Vertex* quad) {
    const Vector2 one = quad[2].position - quad[0].position, other = quad[3].position - quad[1].position;
    return std::abs(one.x * other.y - one.y * other.x) / 2;
}

// Ink in any of the rows between two shares of the height, and solid in all of them.
Picture::Row RowsBetween(const Picture& picture, float one, float other) {
    // The upper limit keeps a share of 1 in the last row instead of one past it.
    const auto rowAt = [](float share) {
        return static_cast<int>(std::clamp(share, 0.f, 0.9999f) * Picture::coverSteps);
    };
    // Neutral values to start from: no ink to widen, and all solid to narrow.
    Picture::Row all{255, 0, 0, 255};
    for (int row = rowAt(std::min(one, other)), last = rowAt(std::max(one, other)); row <= last; ++row) {
        const Picture::Row& next = picture.rows[row];
        all = {std::min(all.inkBegin, next.inkBegin), std::max(all.inkEnd, next.inkEnd),
               std::max(all.solidBegin, next.solidBegin), std::min(all.solidEnd, next.solidEnd)};
    }
    return all;
}

}  // namespace

// Cells are a multiple of 4 pixels wide, and 128 of them span the screen: 1920 / 128 = 15 is
// rounded up to 16, so 120 columns are used.
ScreenGrid::ScreenGrid(Vector2 pixels) : pixels(pixels), cell(4 * std::ceil(pixels.x / columns / 4), 4) {}

// Rounds outward, where Filled rounds inward. With cells of 16 pixels, 10 to 50 touches columns 0
// to 3 but fills only 1 and 2.
Cells ScreenGrid::Touched(float left, float right) const {
    return Below(CeilToInt(right / cell.x)) & ~Below(FloorToInt(left / cell.x));
}

Cells ScreenGrid::Filled(float left, float right) const {
    // The last column may stick out over the screen; it counts as filled once the screen's edge is
    // reached.
    return Below(right >= pixels.x ? columns : FloorToInt(right / cell.x)) & ~Below(CeilToInt(left / cell.x));
}

ScreenGrid::Ink ScreenGrid::InkOf(const Picture& picture, const Rect& place, int row) const {
    const Vector2 size = place.Size();  // below zero where it is mirrored
    // Where ink reaches the picture's own edge it goes on beyond it.
    const auto span = [&](int begin, int end, float widening) {
        // Takes the sign of the width too, so that ink grows and solid shrinks in mirrored
        // pictures as well, where `one` is the right end.
        const float outward = std::copysign(widening, widening * size.x);
        const float one = place.min.x + size.x * (begin == 0 ? -1 : begin / 255.f) - outward;
        const float other = place.min.x + size.x * (end == 255 ? 2 : end / 255.f) + outward;
        return size.x > 0 ? Vector2(one, other) : Vector2(other, one);
    };
    const float bottom = row * cell.y, top = std::min(bottom + cell.y, pixels.y);
    // Rows within the smear above and below count too, so a cell is solid only if its surroundings
    // are. In an upside-down picture the two shares arrive swapped, which RowsBetween allows for.
    const Picture::Row rows =
        RowsBetween(picture, (bottom - smear - place.min.y) / size.y, (top + smear - place.min.y) / size.y);
    const Vector2 ink = span(rows.inkBegin, rows.inkEnd, smear), solid = span(rows.solidBegin, rows.solidEnd, -smear);
    return {rows.inkBegin < rows.inkEnd ? Touched(ink.x, ink.y) : 0,
            rows.solidBegin < rows.solidEnd ? Filled(solid.x, solid.y) : 0};
}

void Occlusion::Cut(const DrawList& list) {
    using Shader = DrawList::Shader;
    const Vector2 pixels = list.pixels;
    grid = ScreenGrid(pixels);
    covered.assign(grid.RowCount(), 0);
    inked.assign(covered.size(), 0);
    shown.resize(covered.size());
    quads.clear();
    origins.clear();

    // A run holds the quads from its first up to the first of the run after it.
    int end = list.QuadCount();
    for (int index = static_cast<int>(list.runs.size()) - 1; index >= 0; --index) {
        const auto& [source, setting, first] = list.runs[index];
        viewCorner = setting.view.min;
        pixelsPerUnit = pixels / setting.view.Size();
        clip = {glm::round((setting.clip.min - viewCorner) * pixelsPerUnit),
                glm::round((setting.clip.max - viewCorner) * pixelsPerUnit)};
        for (int quad = end - 1; quad >= first; --quad) {
            const DrawList::Vertex* vertices = &list.vertices[4 * quad];
            // Quads of other shaders get an empty shape: without a place they are neither cut into
            // pieces nor do they cover anything.
            const bool isPlain = source.shader == Shader::Sprite;
            // Under a mask or with less than full alpha a picture hides nothing. An additive one
            // has alpha 0 and so never covers. One corner is enough to test, as differing corner
            // colours use another shader.
            CutQuad(vertices, isPlain ? list.shapes[quad] : DrawList::Shape(),
                    setting.masks == 0 && vertices->tint.a == 255);
            // CutQuad may have added none, one or several; each new one gets this quad's number.
            origins.resize(quads.size(), quad);
        }
        end = first;
    }
    std::ranges::reverse(quads);
    // Afterwards the numbers ascend, as the binary search in Shows requires.
    std::ranges::reverse(origins);
}

void Occlusion::CutQuad(const DrawList::Vertex* vertices, const DrawList::Shape& shape, bool covers) {
    const auto toPixels = [&](Vector2 point) { return (point - viewCorner) * pixelsPerUnit; };
    const DrawList::Quad whole{vertices[0], vertices[1], vertices[2], vertices[3]};
    Rect box{whole[0].position, whole[0].position};
    for (const auto& vertex : whole) box = {glm::min(box.min, vertex.position), glm::max(box.max, vertex.position)};
    const Rect worldBox = box;
    box = {glm::max(toPixels(box.min), clip.min), glm::min(toPixels(box.max), clip.max)};
    if (!(box.min.x < box.max.x && box.min.y < box.max.y)) return;

    firstRow = FloorToInt(box.min.y / grid.cell.y);
    endRow = CeilToInt(box.max.y / grid.cell.y);
    const Cells across = grid.Touched(box.min.x, box.max.x);
    Cells anywhere = 0;
    // Taken before this quad covers anything, or it would hide itself. Rows outside the range
    // still hold bits of earlier quads and must not be read.
    for (int row = firstRow; row < endRow; ++row) anywhere |= shown[row] = across & ~covered[row];
    if (!anywhere) return;
    const bool isLarge = shape.place && box.Size().x * box.Size().y >= leastArea;
    if (isLarge) FindShown(*shape.picture, {toPixels(shape.place->min), toPixels(shape.place->max)}, box, covers);
    // A small quad counts as ink in all its uncovered cells, since FindShown was not asked.
    for (int row = firstRow; row < endRow; ++row) inked[row] |= shown[row];
    if (!isLarge) return quads.push_back(whole);
    const float area = std::min(AreaOf(vertices) * pixelsPerUnit.x * pixelsPerUnit.y, box.Size().x * box.Size().y);
    const float areaOfPieces = FindPieces(box);
    // Cuts only if that is cheaper. For 10000 pixels, three pieces of 9700 in all cost 9700 + 240
    // against 10080 and are taken; with 9900 the quad stays whole. Without pieces nothing is
    // added, and the quad is gone.
    if (areaOfPieces + costOfPiece * pieces.size() >= area + costOfPiece) return quads.push_back(whole);
    for (const Rect& piece : pieces) {
        // Edges of the quad itself stay to the bit, for other slices may join them.
        const Vector2 low = glm::mix(viewCorner + piece.min / pixelsPerUnit, worldBox.min,
                                     glm::equal(piece.min, toPixels(worldBox.min)));
        const Vector2 high = glm::mix(viewCorner + piece.max / pixelsPerUnit, worldBox.max,
                                      glm::equal(piece.max, toPixels(worldBox.max)));
        DrawList::Quad& quad = quads.emplace_back(whole);
        for (int i = 0; i < 4; ++i) {
            quad[i].position = {i == 1 || i == 2 ? high.x : low.x, i >= 2 ? high.y : low.y};
            // The uv comes anew from the position's share of the whole picture, which also holds
            // where the place is mirrored.
            quad[i].uv = shape.picture->UvAt((quad[i].position - shape.place->min) / shape.place->Size());
        }
    }
}

// Leaves in `shown` only cells with ink, and covers those that the picture fills.
void Occlusion::FindShown(const Picture& picture, const Rect& place, const Rect& box, bool covers) {
    // Such a texture brings its own rows in the numbering of this grid, so neither the place nor
    // `covers` is looked at.
    if (const TextureContent* texture = picture.texture; texture && !texture->inked.empty()) {
        for (int row = firstRow; row < endRow; ++row) {
            shown[row] &= texture->inked[row];
            covered[row] |= texture->covered[row];
        }
        return;
    }
    for (int row = firstRow; row < endRow; ++row) {
        if (!shown[row]) continue;
        const auto [ink, solid] = grid.InkOf(picture, place, row);
        shown[row] &= ink;
        const float bottom = row * grid.cell.y, top = std::min(bottom + grid.cell.y, grid.pixels.y);
        // Only rows that the clipped box spans in full height can be covered; the topmost row ends
        // at the screen.
        if (covers && box.min.y <= bottom && top <= box.max.y)
            covered[row] |= solid & grid.Filled(box.min.x, box.max.x);
    }
}

// Rectangles around all that is shown, and their area. A piece goes on in the next band where what is shown there is as
// wide, or at most a cell narrower on either side. So no two of them overlap.
float Occlusion::FindPieces(const Rect& box) {
    pieces.clear();
    for (int band = firstRow; band < endRow; band += rowsInBand) {
        const int bandEnd = std::min(band + rowsInBand, endRow);
        Cells left = 0;
        for (int row = band; row < bandEnd; ++row) left |= shown[row];
        while (left) {
            // The stretch ends at the first clear bit above its beginning.
            const int begin = Lowest(left), end = Lowest(~(left | Below(begin)));
            const Cells stretch = Below(end) & ~Below(begin);
            left &= ~stretch;
            // Trims rows without any shown cell in this stretch. At least one has some, so the
            // loops end.
            int bottom = band, top = bandEnd;
            while (!(shown[bottom] & stretch)) ++bottom;
            while (!(shown[top - 1] & stretch)) --top;
            const Rect piece{Vector2(begin, bottom) * grid.cell, Vector2(end, top) * grid.cell};
            // With 16-pixel cells, a piece from 32 to 96 joins one from 16 to 112 below it, which
            // keeps its own width. Edges are whole cells at this stage, so they can be compared
            // exactly.
            const auto below = std::ranges::find_if(pieces | std::views::reverse, [&](const Rect& other) {
                const float atLeft = piece.min.x - other.min.x, atRight = other.max.x - piece.max.x;
                return other.max.y == piece.min.y && std::min(atLeft, atRight) >= 0 &&
                       std::max(atLeft, atRight) <= grid.cell.x;
            });
            if (below != pieces.rend()) below->max.y = piece.max.y;
            else pieces.push_back(piece);
        }
    }
    float area = 0;
    for (Rect& piece : pieces) {
        // Only now are cells cut to the box, as joining needs their uncut edges.
        piece = {glm::max(piece.min, box.min), glm::min(piece.max, box.max)};
        area += piece.Size().x * piece.Size().y;
    }
    return area;
}
