/*
 * Moves quads that stay the same from picture to picture into a texture and puts one quad in their
 * place. For each part of the list, Replace records the quads, matches them with those of the last
 * picture, chooses which to keep, repaints the spoilt patches of the texture, hides the kept quads
 * and inserts the textured one. The steps depend on this order, since each reads what the one
 * before left in `known`. `spoilt` gathers patches from matching and choosing until Paint hands
 * them over to the texture's list.
 */
#include "engine/render/StillPart.h"

#include <cstring>

#include "engine/render/Occlusion.h"

namespace {

using Shader = DrawList::Shader;

// The count is 0 in the picture where a quad is new, so it can be kept from the 21st equal picture
// on.
constexpr int picturesUntilStill = 20;
constexpr int longestSearch = 100;  // how many quads may have gone between two that are still there

// Rectangles that do not meet give a max below the min: 0 to 1 and 3 to 4 become 3 to 1.
Rect Intersection(const Rect& a, const Rect& b) { return {glm::max(a.min, b.min), glm::min(a.max, b.max)}; }

}  // namespace

void StillParts::Replace(DrawList& list) {
    // Parts are matched by their index and never dropped, so one that is absent from a picture
    // keeps its memory.
    parts.resize(std::max(parts.size(), list.stillParts.size()));
    // From the last one, since each gets a quad more.
    for (int i = static_cast<int>(list.stillParts.size()) - 1, end = list.QuadCount(); i >= 0; --i) {
        // Each part ends where the next begins. With starts 0 and 50 and 80 quads, 50 to 80 is
        // handled first, then 0 to 50.
        parts[i].Replace(list, list.stillParts[i], end);
        end = list.stillParts[i];
    }
}

void StillPart::Replace(DrawList& list, int first, int end) {
    if (first == end) return;
    // Finds the run that holds the first quad: with runs starting at 0, 10 and 25, quad 12 lies in
    // the one before 25. This needs runs sorted by firstQuad.
    const Rect viewNow = std::ranges::upper_bound(list.runs, first, {}, &DrawList::Run::firstQuad)[-1].setting.view;
    // Another size or view moves every pixel, so all memory is dropped and this picture is drawn
    // as it is. The patches and boxes below can therefore rely on both pictures sharing one view.
    if (list.pixels != pixels || viewNow != view) {
        *this = {};
        pixels = list.pixels;
        view = viewNow;
        return;
    }
    Remember(list, first, end);
    CompareWithLast();
    ChooseKept();
    // With nothing kept the texture is let go. The patches go too, because a new texture is
    // painted whole anyway.
    if (std::ranges::none_of(known, &Known::isKept)) {
        texture.reset();
        spoilt.clear();
        return;
    }
    if (!texture || !spoilt.empty()) Paint();
    // Has to happen before PutTexture, whose inserted quad shifts the numbers that tie `known` to
    // the list.
    for (int i = 0; i < end - first; ++i)
        if (known[i].isKept) list.HideQuad(first + i);
    PutTexture(list, first);
}

void StillPart::Remember(const DrawList& list, int first, int end) {
    // Swapping reuses the memory of both vectors. What remains in `known` is two pictures old: the
    // loop below overwrites most of it, and CompareWithLast sets `pictures` and `isKept`.
    std::swap(known, last);
    known.resize(end - first);
    auto run = std::ranges::upper_bound(list.runs, first, {}, &DrawList::Run::firstQuad) - 1;
    for (int quad = first; quad < end; ++quad) {
        while (run + 1 != list.runs.end() && run[1].firstQuad <= quad) ++run;
        const auto& [source, setting, firstOfRun] = *run;
        const bool isPlain =
            source.shader == Shader::Sprite || source.shader == Shader::Gradient || source.shader == Shader::Text;
        Known& now = known[quad - first];
        std::copy_n(&list.vertices[4 * quad], 4, now.quad.begin());
        now.shape = list.shapes[quad];
        now.source = source;
        now.clip = setting.clip;
        // The masks are not recorded, so neither IsSame nor Paint would know of them. New content
        // in a quad's own texture would go unnoticed as well.
        now.canBeKept = isPlain && !source.texture && setting.masks == 0;
    }
}

bool StillPart::Known::IsSame(const Known& other) const {
    return !std::memcmp(&quad, &other.quad, sizeof quad) && shape.picture == other.shape.picture &&
           shape.name == other.shape.name && source == other.source && clip == other.clip;
}

// Goes through both pictures side by side, so that what has changed its order counts as changed too.
void StillPart::CompareWithLast() {
    // `next` only moves forward, so each old quad is matched at most once. If A B C becomes A C B,
    // then A and C are found, B is passed over and spoilt if it was kept, and the new B starts at
    // 0.
    auto next = last.begin();
    const auto passTo = [&](auto end) {
        for (; next != end; ++next)
            if (next->isKept) Spoil(*next);
    };
    for (Known& now : known) {
        const auto end = next + std::min<std::ptrdiff_t>(longestSearch, last.end() - next);
        const auto same = std::find_if(next, end, [&](const Known& before) { return before.IsSame(now); });
        now.pictures = same == end ? 0 : same->pictures + 1;
        now.isKept = same != end && same->isKept;
        // `next` stays where it is, so a new quad in between does not cost the following ones
        // their match.
        if (same == end) continue;
        passTo(same);
        ++next;
    }
    // Old quads after the last match are gone, and their pixels must leave the texture.
    passTo(last.end());
}

void StillPart::ChooseKept() {
    const ScreenGrid grid{Vector2(pixels)};
    // For each row of the grid, the cells touched by quads that are not kept. Quads come in
    // drawing order, so this holds just what lies below the current one.
    std::vector<ScreenGrid::Cells> moving(grid.RowCount());
    for (Known& quad : known) {
        const Rect box = PixelsOf(quad);
        const bool hasPlace = quad.canBeKept && quad.shape.place;
        const Rect place = hasPlace ? ToPixels(*quad.shape.place) : Rect();
        // With cells 20 pixels high, a box from 30 to 50 touches rows 1 and 2, and endRow is 3.
        const int firstRow = FloorToInt(box.min.y / grid.cell.y), endRow = CeilToInt(box.max.y / grid.cell.y);
        const auto cellsIn = [&](int row) {
            const ScreenGrid::Cells across = grid.Touched(box.min.x, box.max.x);
            // A picture with a known place counts only where it has ink, so its transparent
            // corners do not clash with movement below.
            return hasPlace ? across & grid.InkOf(*quad.shape.picture, place, row).inked : across;
        };
        bool isStill = quad.canBeKept && quad.pictures >= picturesUntilStill;
        for (int row = firstRow; isStill && row < endRow; ++row)
            if (moving[row] && (moving[row] & cellsIn(row))) {
                // The texture is drawn before the rest of the part, so a kept quad above a moving
                // one would end up beneath it.
                isStill = false;
                quad.pictures = 0;  // what sways below it may be back soon
            }
        // A quad that is not kept blocks those above it in turn.
        for (int row = firstRow; !isStill && row < endRow; ++row) moving[row] |= cellsIn(row);
        // The texture must be repainted both when a quad enters it and when one leaves.
        if (quad.isKept != isStill) Spoil(quad);
        quad.isKept = isStill;
    }
}

void StillPart::Spoil(const Known& quad) {
    const ScreenGrid grid{Vector2(pixels)};
    const Rect box = PixelsOf(quad);
    // Widens the box to whole cells: with cells of 20 pixels, 30 to 50 becomes 20 to 60. The last
    // cells may reach past the screen, hence the limit.
    Spoil({glm::floor(box.min / grid.cell) * grid.cell,
           glm::min(glm::ceil(box.max / grid.cell) * grid.cell, grid.pixels)});
}

// Patches do not overlap.
void StillPart::Spoil(Rect patch) {
    for (auto other = spoilt.begin(); other != spoilt.end();) {
        if (!other->Overlaps(patch)) {
            ++other;
            continue;
        }
        patch = Union(patch, *other);
        spoilt.erase(other);
        // The grown patch may now overlap one that was already passed, so the search starts over.
        // Each round removes a patch, so it ends.
        other = spoilt.begin();
    }
    spoilt.push_back(patch);
}

void StillPart::Paint() {
    if (!texture) {
        texture = std::make_shared<TextureContent>();
        texture->size = pixels;
        texture->picture = {.size = pixels, .texture = texture.get()};
        texture->isPartOfScreen = true;
    }
    // A texture without an id has no content yet and is painted whole. A list that is still there
    // is about to be replaced, so its patches are taken over first.
    if (!texture->id) Spoil({{}, pixels});
    else if (texture->list)
        for (const Rect& neverPainted : texture->list->patches) Spoil(neverPainted);
    const Vector2 unitsPerPixel = view.Size() / Vector2(pixels);
    texture->list = std::make_unique<DrawList>();
    DrawList& list = *texture->list;
    list.Begin(pixels, {0, 0, 0, 0});
    for (const Rect& patch : spoilt) {
        list.LookAt(view);
        const Rect place{view.min + patch.min * unitsPerPixel, view.min + patch.max * unitsPerPixel};
        // Every kept quad that reaches into the patch is drawn again, in the old order, not just
        // the one that changed. The clip keeps it from touching pixels outside.
        for (const Known& quad : known) {
            if (!quad.isKept || !PixelsOf(quad).Overlaps(patch)) continue;
            const Rect clip = Intersection(place, quad.clip);
            if (list.setting.clip != clip) list.ChangeSetting().clip = clip;
            std::ranges::copy(quad.quad, list.AddQuad(quad.source));
            list.shapes.back() = quad.shape;
        }
    }
    // Leaves `spoilt` empty, so Replace does not paint again until something changes.
    list.patches = std::exchange(spoilt, {});
}

void StillPart::PutTexture(DrawList& list, int first) const {
    DrawList::Vertex* vertex = list.InsertQuad(first, {.texture = texture.get()}, view);
    for (const Vector2 share : {Vector2(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
        vertex->position = view.min + share * view.Size();
        vertex->uv = share * 65535.f;
        vertex->tint = glm::u8vec4(255);
        vertex++->extra = {};
    }
    // The place is the whole view, as the texture covers all of it.
    list.shapes[first] = {.picture = &texture->picture, .place = view};
}

Rect StillPart::ToPixels(const Rect& rect) const {
    // For a view 20 units wide that starts at -10 and is shown on 2000 pixels, x = 0 lies at pixel
    // 1000.
    const Vector2 pixelsPerUnit = Vector2(pixels) / view.Size();
    return {(rect.min - view.min) * pixelsPerUnit, (rect.max - view.min) * pixelsPerUnit};
}

// Around all that it may colour.
Rect StillPart::PixelsOf(const Known& known) const {
    Rect box{known.quad[0].position, known.quad[0].position};
    for (const DrawList::Vertex& vertex : known.quad) box = Union(box, {vertex.position, vertex.position});
    box = ToPixels(Intersection(box, known.clip));
    // Leaves one pixel of margin on each side, cut off at the edge of the screen.
    box = Intersection({box.min - 1.f, box.max + 1.f}, {{}, pixels});
    // A quad outside its clip or the screen would give a negative size here; it becomes a box
    // without area.
    return {box.min, glm::max(box.min, box.max)};
}
