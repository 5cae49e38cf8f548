#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/Renderer.h"

struct DrawList;

// Goes through the scene, leaves out what nobody sees, sorts the rest and has it drawn.
class DrawOrder {
public:
    struct View {
        Rect rect;
        std::uint32_t cullingMask;
    };

    static DrawOrder& Current();

    // What all cameras show, as a picture of this many pixels.
    void RecordScreen(DrawList& list, Vector2Int pixels, std::uint32_t cullingMask = ~0u);
    // Adds to a list that has begun.
    void Record(DrawList& list, std::span<const View> views);
    void RecordEmbedded(DrawList& list, const SortingGroup& group, float opacity);

private:
    // A renderer, or a group with its place among the members.
    struct Item {
        Renderer* renderer;
        Affine transform;
        std::uint32_t seenBy;  // the object layers in it
        int firstMember, memberCount;
    };
    // Sort key: layer, order and the item's index, from the highest bits down.
    using Key = std::uint64_t;

    std::uint32_t Collect(const SceneObject& object, const Affine& parent, std::uint32_t layerBit,
                          const SortingGroup* entered = nullptr);
    bool IsSeen(const Renderer& renderer, const Affine& transform, std::uint32_t layerBit) const;
    void Add(const Sorted& sorted, const Item& item);
    Item CloseGroup(std::size_t firstKey, std::uint32_t seenBy);
    void Draw(Painter& painter, Item group, std::uint32_t cullingMask, float opacity);

    std::vector<View> cameraViews;
    std::span<const View> views;
    std::vector<Item> items;
    std::vector<Key> open;     // of the groups that are being collected, the innermost last
    std::vector<Key> members;  // of those that are complete, sorted
};
