/*
 * Keeps, for each scene object, a linked list of its enabled Sorted components that starts at the
 * object's firstSorted, works out the layer a component ends up in, and measures renderers in the
 * world. OnEnabled and OnDisabled keep the list, which runs in the order of enabling. Bounds go
 * from a renderer's own space to the world through Transformed, and BoundsOfTree joins them for a
 * whole subtree.
 */
#include "engine/render/Renderer.h"

#include "engine/core/ComponentClass.h"

COMPONENT(SortingGroup)

void Sorted::OnEnabled() {
    // The walk ends at this component or at the empty link after the last one, so enabling it
    // twice does not enter it twice.
    Sorted** link = &Object().firstSorted;
    while (*link && *link != this) link = &(*link)->nextOnObject;
    *link = this;
}

void Sorted::OnDisabled() {
    Sorted** link = &Object().firstSorted;
    while (*link && *link != this) link = &(*link)->nextOnObject;
    // Clearing nextOnObject matters: a component enabled again goes to the end, and an old
    // successor would come along with it. One that is not in the list changes nothing.
    if (*link) *link = std::exchange(nextOnObject, nullptr);
}

SortingLayer Sorted::LayerInScene() const {
    SortingLayer layer = sortingLayer;
    // Starts at the object itself and goes up to the root. Each enabled group overwrites the layer
    // found before, so the last one written is the outermost.
    for (const SceneObject* object = &Object(); object; object = object->Parent())
        if (const auto* group = object->Get<SortingGroup>(); group && group->IsEnabled()) layer = group->sortingLayer;
    return layer;
}

std::optional<Rect> Renderer::Bounds() const {
    const std::optional<Rect> local = LocalBounds();
    if (!local) return {};
    return Transformed(*local, Object().LocalToWorld());
}

std::optional<Rect> BoundsOfTree(const SceneObject& object) {
    std::optional<Rect> all;
    for (const Renderer* renderer : object.GetInTree<Renderer>()) {
        const std::optional<Rect> bounds = renderer->IsEnabled() ? renderer->Bounds() : std::nullopt;
        // Renderers without bounds and those shrunk to a point are left out, as a point at some
        // origin would stretch the union. If none is left, the result is empty.
        if (bounds && bounds->min != bounds->max) all = all ? Union(*all, *bounds) : *bounds;
    }
    return all;
}

Rect Transformed(const Rect& rect, const Affine& transform) {
    const Vector2 size = rect.Size();
    // Each side adds up what both axes contribute. A 2 x 1 rectangle turned by 45 degrees gives
    // 1.41 + 0.71 = 2.12 in both directions.
    return Rect::Around(transform.Point(rect.Center()),
                        glm::abs(transform.right * size.x) + glm::abs(transform.up * size.y));
}
