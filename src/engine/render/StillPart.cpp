#include "engine/render/StillPart.h"

#include <cstring>

void StillPart::Replace(DrawList& list) {
    constexpr int picturesUntilStill = 20;
    const int first = list.firstStillQuad, count = list.endStillQuad - first;
    if (count <= 0) return;
    const auto next = std::ranges::upper_bound(list.runs, first, {}, &DrawList::Run::firstQuad);
    const bool isOneRun = next == list.runs.end() || next->firstQuad >= list.endStillQuad;
    const DrawList::Run run = next[-1];
    if (!isOneRun || !IsIn(list, run)) {
        texture.reset();
        pictures = 0;
        if (isOneRun) Take(list, run);
        return;
    }
    if (!texture) {
        if (++pictures < picturesUntilStill) return;
        texture = std::make_shared<TextureContent>();
        texture->size = list.pixels;
        texture->picture = {.size = list.pixels, .texture = texture.get()};
        texture->isPartOfScreen = true;
        texture->list = std::make_unique<DrawList>(part);
    }

    // One quad takes the place of all, in a run of its own.
    const Rect view = run.setting.view;
    DrawList::Vertex* vertex = &list.vertices[4 * first];
    for (const Vector2 share : {Vector2(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
        vertex->position = view.min + share * view.Size();
        vertex->uv = share * 65535.f;
        vertex->tint = glm::u8vec4(255);
        vertex++->extra = {};
    }
    list.shapes[first] = {.picture = &texture->picture, .place = view};
    list.vertices.erase(list.vertices.begin() + 4 * (first + 1), list.vertices.begin() + 4 * (first + count));
    list.shapes.erase(list.shapes.begin() + first + 1, list.shapes.begin() + first + count);
    for (auto later = next; later != list.runs.end(); ++later) later->firstQuad -= count - 1;
    for (KeeperJob& keeper : list.keepers)
        if (keeper.quad > first) keeper.quad -= count - 1;
    list.runs.insert(next, {{{.texture = texture.get()}, run.setting, first}, {run.source, run.setting, first + 1}});
    list.textures.push_back(texture);
}

bool StillPart::IsIn(const DrawList& list, const DrawList::Run& run) const {
    const std::size_t first = list.firstStillQuad, count = list.endStillQuad - first;
    const auto isSameShape = [](const DrawList::Shape& one, const DrawList::Shape& other) {
        return one.picture == other.picture && one.name == other.name;
    };
    return list.pixels == part.pixels && run.setting.view == part.setting.view && part.shapes.size() == count &&
           !std::memcmp(&list.vertices[4 * first], part.vertices.data(), 4 * count * sizeof(DrawList::Vertex)) &&
           std::equal(part.shapes.begin(), part.shapes.end(), &list.shapes[first], isSameShape);
}

void StillPart::Take(const DrawList& list, const DrawList::Run& run) {
    part.Begin(list.pixels, {0, 0, 0, 0});
    part.LookAt(run.setting.view);
    part.AddQuad(run.source);
    part.vertices.assign(&list.vertices[4 * list.firstStillQuad], &list.vertices[4 * list.endStillQuad]);
    part.shapes.assign(&list.shapes[list.firstStillQuad], &list.shapes[list.endStillQuad]);
}
