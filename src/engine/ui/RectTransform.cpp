/*
 * Turns the anchors, pivots and sizes of rectangles into local positions, and runs the layout.
 * RebuildLayout places the parents, then walks down the tree twice, for widths and then for
 * heights. In each walk LayOut fits its own size, has its group arrange the children, and goes
 * down to them; it positions the object in the second walk, when both sizes are settled.
 * Conversions of points call Place first, which climbs the parents instead, so they follow changed
 * fields without waiting for a layout.
 */
#include "engine/ui/RectTransform.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

COMPONENT(RectTransform)

void Anchors::FromText(std::string_view text) {
    static const std::pair<std::string_view, Anchors> named[] = {
        {"center", {{0.5, 0.5}, {0.5, 0.5}}}, {"fill", {{0, 0}, {1, 1}}},         {"left", {{0, 0.5}, {0, 0.5}}},
        {"fill-left", {{0, 0}, {0, 1}}},      {"right", {{1, 0.5}, {1, 0.5}}},    {"fill-right", {{1, 0}, {1, 1}}},
        {"top", {{0.5, 1}, {0.5, 1}}},        {"fill-top", {{0, 1}, {1, 1}}},     {"bottom", {{0.5, 0}, {0.5, 0}}},
        {"fill-bottom", {{0, 0}, {1, 0}}},    {"top-left", {{0, 1}, {0, 1}}},     {"top-right", {{1, 1}, {1, 1}}},
        {"bottom-left", {{0, 0}, {0, 0}}},    {"bottom-right", {{1, 0}, {1, 0}}}, {"fill-x", {{0, 0.5}, {1, 0.5}}},
        {"fill-y", {{0.5, 0}, {0.5, 1}}},
    };
    const auto found = std::ranges::find_if(named, [&](const auto& row) { return row.first == text; });
    if (found == std::end(named)) throw DataError(fmt::format("there are no anchors \"{}\"", text));
    *this = found->second;
}

RectTransform& RectTransform::Require(SceneObject& object) {
    if (RectTransform* found = Of(object)) return *found;
    RectTransform& added = object.Add<RectTransform>();
    added.anchors = {{0, 0}, {1, 1}};
    return added;
}

Rect RectTransform::ParentRect() const {
    const RectTransform* parent = Object().Parent() ? Of(*Object().Parent()) : nullptr;
    return parent ? parent->LocalRect() : Rect();
}

Vector2 RectTransform::Size() const {
    // ParentRect asks the parent for its size, which may ask its own parent in turn. Equal anchors
    // need none of that and end the climb.
    if (anchors.min == anchors.max) return sizeDelta;
    return ParentRect().Size() * (anchors.max - anchors.min) + sizeDelta;
}

Rect RectTransform::LocalRect() const {
    const Vector2 size = Size();
    // The origin is the pivot: a width of 200 with pivot.x at 0.25 reaches from -50 to 150.
    return {-size * pivot, size * (1.f - pivot)};
}

void RectTransform::SetSize(int axis, float size) {
    // Size() solved for sizeDelta: in a parent 400 wide with anchors from 0 to 1, a width of 300
    // needs a sizeDelta of -100.
    sizeDelta[axis] = size - ParentRect().Size()[axis] * (anchors.max - anchors.min)[axis];
}

std::array<Vector2, 4> RectTransform::WorldCorners() {
    Place();
    const Affine toWorld = Object().LocalToWorld();
    const auto [min, max] = LocalRect();
    return {toWorld.Point(min), toWorld.Point(Vector2(min.x, max.y)), toWorld.Point(max),
            toWorld.Point(Vector2(max.x, min.y))};
}

Vector2 RectTransform::ScreenPoint(Vector2 local) {
    Place();
    const Vector2 world = Object().LocalToWorld().Point(local);
    const Canvas* canvas = Canvas::Around(Object());
    return canvas ? canvas->WorldToScreen(world) : world;
}

Vector2 RectTransform::LocalPoint(Vector2 screenPoint) {
    Place();
    const Canvas* canvas = Canvas::Around(Object());
    return Object().LocalToWorld().Inverse().Point(canvas ? canvas->ScreenToWorld(screenPoint) : screenPoint);
}

void RectTransform::Place() {
    // The climb ends at a canvas that covers the screen, which fits itself, or below an object
    // without a rectangle.
    if (parts.canvas && parts.canvas->CoversScreen()) return parts.canvas->FitToScreen();
    if (RectTransform* parent = Object().Parent() ? Of(*Object().Parent()) : nullptr) parent->Place();
    PlaceIn(ParentRect());
}

void RectTransform::PlaceIn(const Rect& parent) {
    Vector3& position = Object().localPosition;
    // placedAt is what was written last, so any difference means that the object itself was moved.
    // If it stood at 100 and is now at 130, the anchored position takes up the 30. A repeated call
    // finds no difference and adds nothing.
    anchoredPosition += Vector2(position) - placedAt;
    // The pivot's share between the anchors gives the base point: with a parent from -200 to 200,
    // anchors from 0 to 1 and a pivot of 0.5 it is -200 + 400 * 0.5 = 0. The depth stays as it is.
    placedAt =
        parent.min + parent.Size() * (anchors.min + (anchors.max - anchors.min) * pivot) + anchoredPosition + nudge;
    position = {placedAt, position.z};
}

float RectTransform::PreferredSize(int axis) {
    const LayoutElement* element = parts.element;
    float size = element ? element->preferredSize[axis] : -1;
    // A size set on the element goes first, then the layout group, then the graphic.
    if (size < 0)
        size = parts.layout    ? parts.layout->PreferredSize(axis)
               : parts.graphic ? parts.graphic->PreferredSize(axis)
                               : 0;
    if (!element) return size;
    if (element->maxSize[axis] >= 0) size = std::min(size, element->maxSize[axis]);
    // The minimum comes last and so wins over the maximum: a preferred 300 with a maximum of 200
    // and a minimum of 250 gives 250.
    return std::max(size, element->minSize[axis]);
}

void RectTransform::RebuildLayout() {
    Place();
    for (const int axis : {0, 1}) LayOut(axis, ParentRect());
}

void RectTransform::LayOut(int axis, const Rect& parent) {
    // The fitter has to come before Arrange, which shares out the room of this rectangle. If a
    // parent's group has set a size for this axis, that has already happened, and the fitter
    // replaces it.
    if (parts.fitter && (axis == 0 ? parts.fitter->width : parts.fitter->height)) SetSize(axis, PreferredSize(axis));
    if (parts.layout) parts.layout->Arrange(axis);
    // The same as Size(), but from the parent handed down, which saves a climb through the parents
    // at each object. It must be read after the fitter has changed sizeDelta.
    const Vector2 size = parent.Size() * (anchors.max - anchors.min) + sizeDelta;
    LayOutChildren(Object(), axis, {-size * pivot, size * (1.f - pivot)});
    if (axis == 0) return;
    if (!parts.canvas || !parts.canvas->CoversScreen()) PlaceIn(parent);
    // The new size is stored before the event is raised, so a listener that lays out again at the
    // same size does not set it off once more.
    if (std::exchange(announcedSize, size) != size) SizeChangedEvent.Raise();
}

void RectTransform::LayOutChildren(SceneObject& object, int axis, const Rect& parent) {
    // By index: who hears of a changed size may add and remove objects.
    for (std::size_t i = 0; i < object.Children().size(); ++i) {
        SceneObject& child = *object.Children()[i];
        if (!child.IsActive()) continue;
        // An object without a rectangle is passed through, and its children get an empty parent,
        // as ParentRect gives them.
        if (RectTransform* rectangle = Of(child)) rectangle->LayOut(axis, parent);
        else LayOutChildren(child, axis, {});
    }
}

void RectTransform::NoteInputs(const SceneObject& object, LayoutInputs& inputs) {
    // A hash of its own, so that the processor need not wait for those of the objects before it.
    LayoutInputs its;
    if (const RectTransform* own = Of(object)) {
        // localPosition and placedAt are both in the hash, so that moving the object directly
        // counts as a change too. Depth is left out, since the layout does not alter it.
        its.Add(own->anchors, own->pivot, own->anchoredPosition, own->sizeDelta, own->nudge,
                Vector2(object.localPosition), own->placedAt, own->announcedSize);
        if (const auto* element = own->parts.element)
            its.Add(element->ignoreLayout, element->minSize, element->preferredSize, element->maxSize,
                    element->flexibleSize);
        if (const auto* fitter = own->parts.fitter) its.Add(fitter->width, fitter->height);
        if (own->parts.layout) own->parts.layout->NoteInputs(its);
        if (own->parts.graphic) own->parts.graphic->NoteInputs(its);
    }
    for (const auto& child : object.Children())
        if (child->IsActive()) NoteInputs(*child, inputs);
    // The address tells apart objects whose values are the same. Inactive children add nothing, so
    // switching one on or off changes the hash.
    inputs.Add(its.hash, &object);  // also closes the list of its children
}

RectTransform& RectComponent::Rectangle() const {
    // The first call may add a RectTransform to the object, although the method is const. Later
    // calls use the one that was kept.
    if (!rectangle) rectangle = &RectTransform::Require(Object());
    return *rectangle;
}

// An object counts as within itself; otherwise the search climbs the parents until it meets the
// other or runs out of them.
bool IsWithin(const SceneObject& object, const SceneObject& other) {
    return &object == &other || (object.Parent() && IsWithin(*object.Parent(), other));
}
