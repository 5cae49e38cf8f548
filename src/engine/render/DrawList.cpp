#include "engine/render/DrawList.h"

#include "engine/core/Clock.h"

static_assert(sizeof(DrawList::Vertex) == 20);

void DrawList::Begin(Vector2Int size, Color groundColor) {
    pixels = size;
    ground = groundColor;
    time = static_cast<float>(std::fmod(clocks.engine.value, 3600));
    vertices.clear();
    shapes.clear();
    runs.clear();
    keepers.clear();
    textures.clear();
    stillParts.clear();
    patches.clear();
    shelfHeight = 0;
    LookAt({{}, pixels});
}

void DrawList::LookAt(const Rect& view) {
    ChangeSetting() = {.view = view, .clip = view};
    clips.clear();
    stillParts.push_back(QuadCount());
}

void DrawList::BeginRun(const Source& source) {
    settingChanged = false;
    runs.push_back({source, setting, QuadCount()});
    if (source.texture) textures.push_back(source.texture->shared_from_this());
}

DrawList::Vertex* DrawList::InsertQuad(int quad, const Source& source, const Rect& view) {
    vertices.insert(vertices.begin() + 4 * quad, 4, {});
    shapes.insert(shapes.begin() + quad, Shape());
    for (KeeperJob& keeper : keepers)
        if (keeper.quad >= quad) ++keeper.quad;
    const auto next = std::ranges::upper_bound(runs, quad, {}, &Run::firstQuad);
    const Run divided = next[-1];
    for (auto run = next; run != runs.end(); ++run) ++run->firstQuad;
    const auto inserted =
        runs.insert(next, {{source, {.view = view, .clip = view}, quad}, {divided.source, divided.setting, quad + 1}});
    if (divided.firstQuad == quad) runs.erase(inserted - 1);
    if (source.texture) textures.push_back(source.texture->shared_from_this());
    return &vertices[4 * quad];
}

void DrawList::HideQuad(int quad) {
    for (int corner = 1; corner < 4; ++corner) vertices[4 * quad + corner].position = vertices[4 * quad].position;
}

const KeeperJob& DrawList::AddKeeper(const KeeperPicture& keeper, float wantedPixels, float line) {
    constexpr int sheetSize = KeeperJob::sheetSize;
    KeeperJob job{keeper};
    job.pixels = std::min(RoundToInt(wantedPixels), sheetSize);
    job.line = line * job.pixels / wantedPixels;
    job.quad = QuadCount();  // it is added next
    if (!keepers.empty()) {
        job.sheet = keepers.back().sheet;
        job.corner = keepers.back().corner + Vector2Int(keepers.back().pixels, 0);
    }
    if (job.corner.x + job.pixels > sheetSize) job.corner = {0, job.corner.y + std::exchange(shelfHeight, 0)};
    if (job.corner.y + job.pixels > sheetSize) {
        ++job.sheet;
        job.corner = {};
        shelfHeight = 0;
    }
    shelfHeight = std::max(shelfHeight, job.pixels);
    return keepers.emplace_back(job);
}
