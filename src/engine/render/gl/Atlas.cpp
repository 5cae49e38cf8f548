#include "engine/render/gl/Atlas.h"

#include <stdexcept>

namespace {

constexpr int largestSide = 8192;

// Pixels of the picture for one of the screen, squared. All slices of a picture have the same, or their seams would
// show.
float DensityOf(const DrawList::Vertex* quad, const DrawList::Shape& shape, float pixelsPerUnit) {
    const Picture& picture = *shape.picture;
    if (shape.sliceScale > 0) {
        const float density =
            picture.uv.Size().x * picture.slotSize.x / (picture.size.x * shape.sliceScale * pixelsPerUnit);
        return density * density;
    }
    float density = 0;
    for (int i = 0; i < 2; ++i) {
        const Vector2 shown = (quad[i + 1].position - quad[i].position) * pixelsPerUnit;
        const Vector2 taken = (Vector2(quad[i + 1].uv) - Vector2(quad[i].uv)) * Vector2(picture.slotSize) / 65535.f;
        density = std::max(density, glm::dot(taken, taken) / std::max(glm::dot(shown, shown), 1e-6f));
    }
    return density;
}

// The larger level is taken a little longer than halfway: a shrunken picture looks better than a stretched one.
int LevelFor(float density) {
    int level = 0;
    for (float limit = 1.8f * 1.8f; density >= limit && level < Picture::levels - 1; limit *= 4) ++level;
    return level;
}

}  // namespace

void Atlas::Place(const DrawList& list, std::span<DrawList::Quad> quads, std::span<const int> origins) {
    // The first size is small for a quick start, and is left as soon as it is full.
    for (int attempt = 0; !FindSlots(list, static_cast<int>(quads.size()), origins); ++attempt)
        StartAfresh(attempt > 0 || size.y < size.x);
    for (std::size_t i = 0; i < quads.size(); ++i)
        if (const Slot& slot = slotsOfQuads[i]; slot.picture)
            for (DrawList::Vertex& vertex : quads[i])
                vertex.uv = slot.corner * 65535.f + Vector2(vertex.uv) * slot.size + 0.5f;
}

bool Atlas::FindSlots(const DrawList& list, int count, std::span<const int> origins) {
    slotsOfQuads.assign(count, {});
    auto run = list.runs.begin();
    for (int i = 0; i < count; ++i) {
        const int origin = origins.empty() ? i : origins[i];
        const DrawList::Shape& shape = list.shapes[origin];
        if (shape.name.IsEmpty()) continue;
        while (run + 1 != list.runs.end() && run[1].firstQuad <= origin) ++run;
        const int level =
            LevelFor(DensityOf(&list.vertices[4 * origin], shape, list.pixels.y / run->setting.view.Size().y));

        if (shape.name.Index() >= std::ssize(slots)) slots.resize(shape.name.Index() + 256);
        Slot& slot = slots[shape.name.Index()][level];
        if (slot.picture != shape.picture) {
            const std::optional<Slot> uploaded = Upload(shape, level);
            if (!uploaded) return false;
            slot = *uploaded;
        }
        slotsOfQuads[i] = slot;
    }
    return true;
}

std::optional<Atlas::Slot> Atlas::Upload(const DrawList::Shape& shape, int level) {
    const Vector2Int pixels = shape.picture->slotSize >> level;
    const std::optional<Vector2Int> corner = FindRoom(pixels);
    if (!corner) return {};
    if (!texture) texture = MakeTexture(GL_RGBA8, size);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, corner->x, corner->y, pixels.x, pixels.y, GL_RGBA, GL_UNSIGNED_BYTE,
                    shape.picture->UnpackPixels(level).data());
    return Slot{shape.picture, Vector2(*corner) / Vector2(size), Vector2(pixels) / Vector2(size)};
}

std::optional<Vector2Int> Atlas::FindRoom(Vector2Int pixels) {
    const auto suits = [&](const Shelf& shelf) {
        return shelf.used + pixels.x <= size.x && pixels.y <= shelf.height && shelf.height <= pixels.y * 3 / 2 + 16;
    };
    auto shelf = std::ranges::find_if(shelves, suits);
    if (shelf == shelves.end()) {
        const int bottom = shelves.empty() ? 0 : shelves.back().bottom + shelves.back().height;
        const int height = (pixels.y + 15) / 16 * 16;
        if (bottom + height > size.y || pixels.x > size.x) return {};
        shelf = shelves.insert(shelves.end(), {bottom, height, 0});
    }
    shelf->used += pixels.x;
    return Vector2Int(shelf->used - pixels.x, shelf->bottom);
}

void Atlas::StartAfresh(bool larger) {
    slots.clear();
    shelves.clear();
    if (!larger) return;
    if (size.y >= largestSide) throw std::runtime_error("The pictures of this frame do not fit into the atlas");
    (size.y < size.x ? size.y : size.x) *= 2;
    glDeleteTextures(1, &texture);
    texture = 0;
}
