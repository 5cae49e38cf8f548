#pragma once

#include <array>
#include <cstring>

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/data/MathFields.h"

class Canvas;
class CanvasGroup;
class ContentSizeFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Mask;
class PointerHandler;

// The component of this very class. It costs less than Get, which matters in a walk through a whole canvas.
template <class T>
T* FindExactly(const SceneObject& object) {
    for (const auto& owned : object.Components()) {
        Component& component = *owned;
        if (&typeid(component) == &typeid(T)) return static_cast<T*>(&component);
    }
    return nullptr;
}

inline Rect Grown(const Rect& rect, Vector2 margin) { return {rect.min - margin, rect.max + margin}; }

// A hash of everything that a layout reads. While it stays the same, laying out again would change nothing.
struct LayoutInputs {
    std::uint64_t hash = 0;

    // Mixes values into the hash. They must be small and have no padding bytes.
    void Add(const auto&... values) { (Mix(values), ...); }

private:
    void Mix(const auto& value) {
        std::uint64_t words[(sizeof value + 7) / 8] = {};
        std::memcpy(words, &value, sizeof value);
        for (const std::uint64_t word : words) {
            hash = (hash ^ word) * 0x9E3779B97F4A7C15 + 1;
            hash ^= hash >> 29;
        }
    }
};

// Where a rectangle holds on to its parent, in shares of the parent from its lower left corner. Where the two differ,
// it stretches with the parent.
struct Anchors {
    Vector2 min{0.5f}, max{0.5f};

    FIELDS(Anchors, min, max)
    // "center", "top", "bottom-left"...; "fill"; "fill-top", "fill-left"... along one edge; "fill-x", "fill-y".
    void FromText(std::string_view text);
};

// The rectangle of a thing in the interface. Its fields may be set at any time: every active canvas is laid out before
// it is drawn, and that puts the object where they say. Moving the object itself moves the anchored position along.
class RectTransform : public Component {
public:
    static RectTransform* Of(const SceneObject& object) { return FindExactly<RectTransform>(object); }
    static RectTransform& Require(SceneObject& object);  // where there is none, one is added that fills the parent

    Anchors anchors;
    Vector2 pivot{0.5f};         // the point of the rectangle where its object is: it turns and scales around it
    Vector2 anchoredPosition{};  // of the pivot, from the anchors
    Vector2 sizeDelta{};         // the size, beyond what lies between the anchors
    Vector2 nudge{};             // on top of the position, for a shake or a hop: no layout group takes it back

    FIELDS(RectTransform, anchors, pivot, Named("position", anchoredPosition), Named("size", sizeDelta), nudge,
           placedAt)

    // These follow from the fields at once; only what layout groups and fitters decide waits for the layout.
    Vector2 Size() const;
    Rect LocalRect() const;
    void SetSize(int axis, float size);     // whatever the anchors are; axis 0 is the width
    std::array<Vector2, 4> WorldCorners();  // bottom left, top left, top right, bottom right
    Vector2 ScreenPoint(Vector2 local = {});
    Vector2 LocalPoint(Vector2 screenPoint);
    void Place();  // puts the object and its parents where their fields say

    // Lays out all that is active in this rectangle, so that sizes and places can be read in the same call.
    void RebuildLayout();
    // The size that its content asks for. The height is measured at the present width.
    float PreferredSize(int axis);

    // Records what the layout of all active parts of the object depends on.
    static void NoteInputs(const SceneObject& object, LayoutInputs& inputs);

    Event<> SizeChangedEvent;  // raised by the layout

    // The enabled components of its object, so that no walk through a canvas has to search for them.
    struct Parts {
        Canvas* canvas;
        Graphic* graphic;
        CanvasGroup* group;
        Mask* mask;
        LayoutGroup* layout;
        LayoutElement* element;
        ContentSizeFitter* fitter;
        PointerHandler* handler;
    } parts{};

private:
    Rect ParentRect() const;
    void PlaceIn(const Rect& parent);
    void LayOut(int axis, const Rect& parent);
    static void LayOutChildren(SceneObject& object, int axis, const Rect& parent);

    Vector2 placedAt{};  // the local position that the fields gave last; a field itself, for copies
    Vector2 announcedSize{};
};

// A component that needs the rectangle of its object.
class RectComponent : public Component {
public:
    RectTransform& Rectangle() const;

private:
    mutable Ref<RectTransform> rectangle;
};

// One that is among the parts of its rectangle while it is enabled.
template <class T, T* RectTransform::Parts::* member>
class RectPart : public RectComponent {
public:
    void OnEnabled() override { Rectangle().parts.*member = static_cast<T*>(this); }
    void OnDisabled() override {
        RectTransform* owner = RectTransform::Of(Object());
        if (owner && owner->parts.*member == this) owner->parts.*member = nullptr;
    }
};

// Whether it is the other object or lies below it.
bool IsWithin(const SceneObject& object, const SceneObject& other);
