#include "engine/render/gl/Atlas.h"

#include <ranges>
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

void Atlas::Place(const DrawList& list, std::span<DrawList::Quad> quads, std::span<const int> origins, Upload upload) {
    uploaded = 0;
    FindNeeds(list, static_cast<int>(quads.size()), origins);
    for (bool isFresh = false; !TakeRoom(upload);) {
        if (size.x * size.y < usualSize.x * usualSize.y || std::exchange(isFresh, true)) {
            Grow();
        } else {
            slots.assign(slots.size(), {});
            shelves.clear();
        }
    }
    Bring(upload);
    for (const Need& need : needs) {
        const Slot& slot = *BestSlot(need);
        const Vector2 corner = Vector2(slot.corner) / Vector2(size), share = Vector2(slot.size) / Vector2(size);
        for (DrawList::Vertex& vertex : quads[need.quad])
            vertex.uv = corner * 65535.f + Vector2(vertex.uv) * share + 0.5f;
    }
}

void Atlas::FindNeeds(const DrawList& list, int count, std::span<const int> origins) {
    needs.clear();
    auto run = list.runs.begin();
    for (int i = 0; i < count; ++i) {
        const int origin = origins.empty() ? i : origins[i];
        const DrawList::Shape& shape = list.shapes[origin];
        if (shape.name.IsEmpty()) continue;
        while (run + 1 != list.runs.end() && run[1].firstQuad <= origin) ++run;
        const int level =
            LevelFor(DensityOf(&list.vertices[4 * origin], shape, list.pixels.y / run->setting.view.Size().y));
        if (shape.name.Index() >= std::ssize(slots)) slots.resize(shape.name.Index() + 256);
        needs.push_back({i, shape.name.Index(), level, shape.picture});
    }
}

// Room for all at once, so that a frame which needs more than the whole atlas is known as such, however gradually its
// pictures arrive. False when there is none.
bool Atlas::TakeRoom(Upload upload) {
    const auto hasRoom = [&](const Need& need, int level) {
        Slot& slot = slots[need.name][level];
        if (slot.picture == need.picture) return true;
        const Vector2Int pixels = need.picture->slotSize >> level;
        const std::optional<Vector2Int> corner = FindRoom(pixels);
        if (corner) slot = {need.picture, *corner, pixels};
        return corner.has_value();
    };
    return std::ranges::all_of(needs, [&](const Need& need) {
        const bool hasAny = upload == Upload::AtOnce || BestSlot(need) || hasRoom(need, Picture::levels - 1);
        return hasAny && hasRoom(need, need.level);
    });
}

void Atlas::Bring(Upload upload) {
    constexpr int unlimited = std::numeric_limits<int>::max();
    if (upload == Upload::Gradually)
        for (const Need& need : needs)
            if (!BestSlot(need)) Bring(slots[need.name][Picture::levels - 1], Picture::levels - 1, unlimited);
    // What is drawn in front gets its right size first.
    for (const Need& need : needs | std::views::reverse)
        Bring(slots[need.name][need.level], need.level,
              upload == Upload::AtOnce ? unlimited : bytesPerFrame - uploaded);
}

// Uploads as many of the missing rows as the bytes allow.
void Atlas::Bring(Slot& slot, int level, int mostBytes) {
    const int rowBytes = 4 * slot.size.x;
    if (slot.rows == slot.size.y || mostBytes < 16 * rowBytes) return;  // fewer are not worth unpacking the picture
    if (slot.pixels.empty()) slot.pixels = slot.picture->UnpackPixels(level);
    if (!texture) texture = MakeTexture(GL_RGBA8, size);
    const int rows = std::min(slot.size.y - slot.rows, mostBytes / rowBytes);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, slot.corner.x, slot.corner.y + slot.rows, slot.size.x, rows, GL_RGBA,
                    GL_UNSIGNED_BYTE, &slot.pixels[slot.rows * rowBytes]);
    uploaded += rows * rowBytes;
    slot.rows += rows;
    if (slot.rows == slot.size.y) std::string().swap(slot.pixels);
}

// The size nearest to the right one that is whole; of two, the larger.
const Atlas::Slot* Atlas::BestSlot(const Need& need) const {
    for (int away = 0; away < Picture::levels; ++away)
        for (const int level : {need.level - away, need.level + away})
            if (level >= 0 && level < Picture::levels && slots[need.name][level].Shows(need.picture))
                return &slots[need.name][level];
    return nullptr;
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

// What it holds is copied on the graphics card, and keeps its place.
void Atlas::Grow() {
    if (size.y >= largestSide) throw std::runtime_error("The pictures of this frame do not fit into the atlas");
    const Vector2Int before = size;
    (size.y < size.x ? size.y : size.x) *= 2;
    if (!texture) return;
    const GLuint old = std::exchange(texture, MakeTexture(GL_RGBA8, size));
    GLuint source = 0;
    glGenFramebuffers(1, &source);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, old, 0);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, before.x, before.y);
    glDeleteFramebuffers(1, &source);
    glDeleteTextures(1, &old);
}
