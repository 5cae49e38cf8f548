#include "engine/render/DrawOrder.h"

#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"

namespace {

constexpr int indexBits = 24;
constexpr std::uint32_t allLayers = ~0u;

}  // namespace

DrawOrder& DrawOrder::Current() { return Frame::Current().Room<DrawOrder>(); }

void DrawOrder::RecordScreen(DrawList& list, Vector2Int pixels, std::uint32_t cullingMask) {
    const std::vector<Camera*>& cameras = Camera::All();
    list.Begin(pixels, cameras.empty() ? Camera::sky : cameras.front()->backgroundColor.WithAlpha(1));
    cameraViews.clear();
    for (const Camera* camera : cameras) cameraViews.push_back({camera->View(), camera->cullingMask & cullingMask});
    Record(list, cameraViews);
}

void DrawOrder::Record(DrawList& list, std::span<const View> allViews) {
    views = allViews;
    items.clear();
    members.clear();
    const Item scene = CloseGroup(0, Collect(Frame::Current().Root(), {}, 1u << ObjectLayer::Default));
    Painter painter(list, *this);
    for (const View& view : allViews) {
        list.LookAt(view.rect);
        Draw(painter, scene, view.cullingMask, 1);
    }
}

void DrawOrder::RecordEmbedded(DrawList& list, const SortingGroup& group, float opacity) {
    const SceneObject& object = group.Object();
    const View view{list.setting.clip, allLayers};
    const auto viewsBefore = std::exchange(views, {&view, 1});
    const Item content = CloseGroup(0, Collect(object, object.Parent()->LocalToWorld(), allLayers, &group));
    views = viewsBefore;
    Painter painter(list, *this);
    Draw(painter, content, allLayers, opacity);
}

std::uint32_t DrawOrder::Collect(const SceneObject& object, const Affine& parent, std::uint32_t layerBit,
                                 const SortingGroup* entered) {
    if (!object.active || (!object.firstSorted && object.children.empty())) return 0;
    if (object.layer != ObjectLayer::Default) layerBit = 1u << object.layer;

    const SortingGroup* group = nullptr;
    for (const Sorted* sorted = object.firstSorted; sorted; sorted = sorted->nextOnObject)
        if (sorted->isGroup && sorted != entered) group = static_cast<const SortingGroup*>(sorted);
    if (group && group->embedded) return 0;

    const Affine transform = parent * object.LocalToParent();
    const std::size_t firstKey = open.size();
    std::uint32_t seenBy = 0;
    for (Sorted* sorted = object.firstSorted; sorted; sorted = sorted->nextOnObject) {
        if (sorted->isGroup || !IsSeen(static_cast<Renderer&>(*sorted), transform, layerBit)) continue;
        Add(*sorted, {static_cast<Renderer*>(sorted), transform, layerBit});
        seenBy = layerBit;
    }
    for (const auto& child : object.children) seenBy |= Collect(*child, transform, layerBit);
    if (group && seenBy) Add(*group, CloseGroup(firstKey, seenBy));
    return seenBy;
}

bool DrawOrder::IsSeen(const Renderer& renderer, const Affine& transform, std::uint32_t layerBit) const {
    for (const View& view : views) {
        if (!(view.cullingMask & layerBit)) continue;
        const std::optional<Rect> bounds = renderer.LocalBounds();
        if (!bounds || Transformed(*bounds, transform).Overlaps(view.rect)) return true;
    }
    return false;
}

void DrawOrder::Add(const Sorted& sorted, const Item& item) {
    const Key layer = sorted.sortingLayer.Index();
    const Key order = static_cast<std::uint32_t>(sorted.sortingOrder) ^ 0x8000'0000u;
    open.push_back((layer << 32 | order) << indexBits | items.size());
    items.push_back(item);
}

DrawOrder::Item DrawOrder::CloseGroup(std::size_t firstKey, std::uint32_t seenBy) {
    const Item group{nullptr, {}, seenBy, static_cast<int>(members.size()), static_cast<int>(open.size() - firstKey)};
    std::sort(open.begin() + firstKey, open.end());
    members.insert(members.end(), open.begin() + firstKey, open.end());
    open.resize(firstKey);
    return group;
}

// Nothing is held by reference across a renderer's call: an embedded group makes the lists grow.
void DrawOrder::Draw(Painter& painter, Item group, std::uint32_t cullingMask, float opacity) {
    for (int member = group.firstMember; member < group.firstMember + group.memberCount; ++member) {
        const Item item = items[members[member] & ((1 << indexBits) - 1)];
        if (!(item.seenBy & cullingMask)) continue;
        if (!item.renderer) {
            Draw(painter, item, cullingMask, opacity);
            continue;
        }
        painter.transform = item.transform;
        painter.opacity = opacity;
        Guard([&] { item.renderer->Draw(painter); });
    }
}
